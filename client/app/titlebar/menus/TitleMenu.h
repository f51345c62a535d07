#pragma once

#include <Fennick/PopupBaseFeature.h>
#include <Fennick/WgtPopupButton.h>

#include <functional>

// A menu that drops down from a button of the title bar. It hides when the pointer leaves it, or its window loses the
// focus.
class TitleMenu : public Fennick::PopupBaseFeature
{
public:
    // Shows the menu, sized for its current entries, with its top-left corner at a global position.
    void popUp(const QPoint &position);

    bool isUnderPointer() const;

protected:
    using Position = Fennick::WgtPopupBtnPositon;

    TitleMenu(const char *name, QWidget *parent);

    // Entries appear in the order in which they are added. `name` becomes the button's object name.
    Fennick::WgtPopupButton *addEntry(int index, const char *name, const QString &text, std::function<void()> action,
                                      Position position = Position::Middle, int radius = 5);

    bool eventFilter(QObject *watched, QEvent *event) override;
    void leaveEvent(QEvent *event) override;
};
