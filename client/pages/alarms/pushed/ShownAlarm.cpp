#include "pages/alarms/pushed/ShownAlarm.h"

#include <QWidget>

#include <utility>

namespace {

constexpr int turnMs = 3000;

} // namespace

ShownAlarm::ShownAlarm(QWidget *popup) : m_popup(popup)
{
    m_turn.setSingleShot(true);
    m_turn.setInterval(turnMs);
    connect(&m_turn, &QTimer::timeout, this, [this] {
        if (std::exchange(m_isNewerWaiting, false) && m_popup->isVisible())
            emit signalShowNewest();
    });
}

void ShownAlarm::restart()
{
    m_seen.restart();
    m_turn.start();
}

bool ShownAlarm::staysForNow()
{
    m_isNewerWaiting = m_turn.isActive() && m_popup->isVisible() && m_popup->underMouse();
    return m_isNewerWaiting;
}
