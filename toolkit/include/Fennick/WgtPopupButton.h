#pragma once

#include <Fennick/Export.h>

#include <QPushButton>

namespace Fennick {

// Where an entry lies in its menu: the first has round corners above, the last below.
enum class WgtPopupBtnPositon { First, Middle, Last };

// An entry of a PopupBaseFeature, which sees all events of the entry.
class FENNICK_API WgtPopupButton : public QPushButton
{
    Q_OBJECT

public:
    WgtPopupButton(QWidget *parent, const QString &text, const QString &iconPath, WgtPopupBtnPositon position,
                   int radius);
    ~WgtPopupButton() override;

    // The icons between which setCheckIcon() changes.
    void initPropertyStyle(const QString &normalIcon, const QString &checkedIcon);
    void setCheckIcon(bool checked);

    void initStyle(const QString &styleSheet);
    void updateStyle(int leftInset);
    void updateIcon(QIcon icon, bool withInset);

    void setEnableVisible(bool on);

private:
    QString m_normalIcon;
    QString m_checkedIcon;
    const WgtPopupBtnPositon m_position;
    const int m_radius;
};

} // namespace Fennick
