/*
 * Creates the two arrows and the counter as children of the pop-up and updates them together from
 * a position and a total.
 */
#include "pages/alarms/pushed/AlarmPager.h"

#include "widgets/FormParts.h"

#include <QLabel>
#include <QPushButton>

namespace {

constexpr auto arrowStyles = R"(
QPushButton { border: none; background: transparent; image: url(:/Orvane/Assets/Image/Button/%1_page_black.png); }
QPushButton:disabled { image: url(:/Orvane/Assets/Image/Button/%1_page.png); })";

QPushButton *createArrow(const QString &side, QWidget *popup)
{
    auto *arrow = new QPushButton(popup);
    // Replaces both %1, so that the enabled and the disabled image show the same side.
    arrow->setStyleSheet(QString(arrowStyles).arg(side));
    arrow->setFixedSize(16, 20);
    arrow->setCursor(Qt::PointingHandCursor);
    // A click does not take the keyboard focus.
    arrow->setFocusPolicy(Qt::TabFocus);
    return arrow;
}

} // namespace

AlarmPager::AlarmPager(QWidget *popup)
    : QObject(popup)
    , previous(createArrow("left", popup))
    , next(createArrow("right", popup))
    , count(form::named<QLabel>("m_pLabelCount", popup))
{
    count->setStyleSheet("font-size: 14px; font-weight: bold; color: #36414c;");
}

void AlarmPager::slotEnableBtns(int index, int total)
{
    // The index counts from 0: index 2 of 3 shows 3/3 and disables the next arrow.
    previous->setEnabled(index > 0);
    next->setEnabled(index < total - 1);
    count->setText(QString("%1/%2").arg(index + 1).arg(total));
}
