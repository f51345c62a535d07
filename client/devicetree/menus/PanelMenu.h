#pragma once

#include "widgets/frames/WgtPopup.h"

#include <Fennick/PopupBaseFeature.h>
#include <Fennick/WgtPopupButton.h>

#include <functional>

// The base of the context menus, each of which is the content of a WgtPopup. Entries live as long as the menu, so an
// action may wait for a dialog or the service while the menu is opened again.
class PanelMenu : public Fennick::PopupBaseFeature
{
    Q_OBJECT

public:
    using Position = Fennick::WgtPopupBtnPositon;
    using PopupBaseFeature::PopupBaseFeature;

    Fennick::WgtPopupButton *entry(int id) const { return m_menu.value(id); }

    // Fits the frame to the entries that are shown, and opens it at that screen position.
    void popUp(QPoint position);

protected:
    void fitFrame(); // also while the menu is open

    Fennick::WgtPopupButton *addEntry(int id, const char *name, const QString &text, const QString &icon,
                                      std::function<void()> action, Position position = Position::Middle);
    void closeFrame();

    // The panel that the menu belongs to.
    QWidget *panel() const { return window()->parentWidget(); }
};

// Shows a pop-up at that screen position, moved up or left as far as it takes to end inside the screen.
void showInsideScreen(QWidget *frame, QPoint position);
