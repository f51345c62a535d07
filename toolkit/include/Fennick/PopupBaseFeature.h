#pragma once

#include <Fennick/Export.h>

#include <QMap>
#include <QWidget>

#include <memory>

namespace Ui {
class PopupBaseFeature;
}

namespace Fennick {

class WgtPopupButton;

// The base of pop-up menus: a white panel with a column of entries, each known by a number. A derived menu fills it,
// shows and enables entries as they apply, and handles their clicks.
class FENNICK_API PopupBaseFeature : public QWidget
{
    Q_OBJECT

public:
    explicit PopupBaseFeature(QWidget *parent = nullptr);
    ~PopupBaseFeature() override;

    void pushSubMenu(WgtPopupButton *button, int index);
    void removeSubMenu(int index);
    void removeAllMenu();

    // Gives the shown entries their height, and returns the size that a menu of them needs.
    QSize resizeMenuSize(int vMargin, int hMargin);

    void setDropShadowEffect(int radius);

signals:
    void signalClicked(bool bChecked = false);

protected:
    QMap<int, WgtPopupButton *> m_menu;

private:
    const std::unique_ptr<Ui::PopupBaseFeature> m_ui;
};

} // namespace Fennick
