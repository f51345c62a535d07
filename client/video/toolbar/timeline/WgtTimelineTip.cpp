#include "WgtTimelineTip.h"

#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

#include <QIcon>
#include <QLabel>

namespace {

constexpr QSize iconSize(19, 19);

// By the type of an event: that of the record service, or for the second family a number of g_timelineEventNumbers.
constexpr std::pair<int, const char *> eventIcons[] = {
    {1, "event_mov"},
    {2, "event_sound"},
    {3, "event_human_shape"},
    {4, "event_human_shape"},
    {5, "event_doorbell_unusual"},
    {6, "event_human_shape"},
    {7, "evnet_open_unusual"},
    {8, nullptr},
    {9, "event_car"},
    {10, "event_imgchange"},
    {11, "event_bike_unusual"},
    {12, "event_cry_unusual"},
    {1502, "event_mov"},
};

constexpr auto styles = R"(
QFrame#wgt_Top { border-image: url(:/Orvane/Assets/Image/Video/tip_background.png); }
QLabel#lab_Time { font-size: 12px; color: #FFFFFF; })";

} // namespace

// The window manager is bypassed, so that the tip neither takes the focus nor stays below a full-screen window.
WgtTimelineTip::WgtTimelineTip(QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint | Qt::BypassWindowManagerHint | Qt::WindowTransparentForInput)
    , m_type(form::named<QLabel>("lab_Type"))
    , m_time(form::named<QLabel>("lab_Time", "01/02 12:45:04"))
{
    setObjectName("WgtTimelineTip");
    makeTranslucent(this);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setFixedSize(114, 33);
    setStyleSheet(styles);

    auto *row = form::row(form::panel(this, "wgt_Top"), 0, {4, 0, 4, 4});
    m_type->setFixedSize(iconSize);
    row->addWidget(m_type);
    row->addWidget(m_time, 0, Qt::AlignHCenter);
    setEventType(0);

    for (const auto &[type, name] : eventIcons) {
        m_icons[type] =
            name ? QIcon(QString(":/Event/Assets/Image/Video/event/%1.png").arg(name)).pixmap(iconSize) : QPixmap();
    }
}

void WgtTimelineTip::setEventType(int type)
{
    m_type->setPixmap(m_icons.value(type));
    m_type->setVisible(m_icons.contains(type));
}

void WgtTimelineTip::setTime(const QDateTime &time)
{
    m_time->setText(time.toString("MM/dd hh:mm:ss"));
}
