/*
 * Styles a push button as a menu entry and lets its parent watch its events. The look is one style
 * sheet, which updateStyle() builds anew from position, radius and inset. initStyle() sets the
 * same property, so whichever ran last decides, and updateIcon() replaces a sheet given to
 * initStyle().
 */
#include <Fennick/WgtPopupButton.h>

namespace Fennick {

WgtPopupButton::WgtPopupButton(QWidget *parent, const QString &text, const QString &iconPath,
                               WgtPopupBtnPositon position, int radius)
    : QPushButton(text, parent), m_position(position), m_radius(radius)
{
    installEventFilter(parent);
    setToolTip(text);
    if (!iconPath.isEmpty())
        setIcon(QIcon(iconPath));
    // Without an icon the text is set in further, by 16 pixels instead of 6.
    updateStyle(iconPath.isEmpty() ? 16 : 6);
}

WgtPopupButton::~WgtPopupButton() = default;

void WgtPopupButton::initPropertyStyle(const QString &normalIcon, const QString &checkedIcon)
{
    m_normalIcon = normalIcon;
    m_checkedIcon = checkedIcon;
}

void WgtPopupButton::setCheckIcon(bool checked)
{
    setIcon(QIcon(checked ? m_checkedIcon : m_normalIcon));
}

void WgtPopupButton::initStyle(const QString &styleSheet)
{
    setStyleSheet(styleSheet);
}

void WgtPopupButton::updateStyle(int leftInset)
{
    // For a middle entry the side does not matter, as its radius is 0.
    const QString side = m_position == WgtPopupBtnPositon::First ? "top" : "bottom";
    const int radius = m_position == WgtPopupBtnPositon::Middle ? 0 : m_radius;
    // A first entry with radius 4 and inset 6 gets border-top-left-radius: 4px, the same on the
    // right, and padding-left: 6px.
    setStyleSheet(QString(R"(
QPushButton {
    background: #ffffff;
    border: 0px;
    font-size: 14px;
    font-family: MicrosoftYaHei;
    color: #3D5266;
    text-align: left;
    border-%1-left-radius: %2px;
    border-%1-right-radius: %2px;
    padding-left: %3px;
}
QPushButton:hover, QPushButton:checked {
    background-color: #ecf4f8;
    color: #26A5FF;
}
QPushButton:disabled {
    color: #ADB9C7;
}
)")
                      .arg(side)
                      .arg(radius)
                      .arg(leftInset));
}

void WgtPopupButton::updateIcon(QIcon icon, bool withInset)
{
    setIconSize({10, 10});
    setIcon(icon);
    updateStyle(withInset ? 16 : 2);
}

void WgtPopupButton::setEnableVisible(bool on)
{
    setVisible(on);
    setEnabled(on);
}

} // namespace Fennick
