/*
 * Keeps a clock for each pending request and repaints the view every 80 ms while there is one, so
 * that the wheel turns. Each add() needs its remove(): two requests for one id make two entries,
 * and the id waits until both have ended. The last removal stops the timer and repaints once more
 * to wipe the wheel.
 */
#include "WaitingRows.h"

#include "devicetree/rows/RowPainter.h"

#include <QAbstractItemView>
#include <QPainter>

#include <algorithm>

WaitingRows::WaitingRows(QAbstractItemView *view) : QObject(view), m_view(view)
{
    m_repainting.setInterval(80);
    m_repainting.callOnTimeout(view->viewport(), qOverload<>(&QWidget::update));
}

void WaitingRows::add(const QString &id)
{
    m_requests.insert(id, QElapsedTimer())->start();
    if (!m_repainting.isActive())
        m_repainting.start();
}

void WaitingRows::remove(const QString &id)
{
    if (const auto request = m_requests.find(id); request != m_requests.end())
        m_requests.erase(request);
    if (m_requests.isEmpty())
        clear();
}

void WaitingRows::clear()
{
    m_requests.clear();
    m_repainting.stop();
    m_view->viewport()->update();
}

bool WaitingRows::isLate(const QString &id) const
{
    constexpr int moment = 200; // milliseconds
    const auto requests = m_requests.equal_range(id);
    // One late request is enough, even if a newer one for the same id has just begun.
    return std::any_of(requests.first, requests.second,
                       [](const QElapsedTimer &request) { return request.hasExpired(moment); });
}

bool WaitingRows::hasWheel(const QWidget *view, const QString &id)
{
    // Found as a direct child, which the constructor makes it by taking the view as parent.
    const auto *rows = view ? view->findChild<const WaitingRows *>({}, Qt::FindDirectChildrenOnly) : nullptr;
    return rows && rows->isLate(id);
}

void WaitingRows::paintEmptyView() const
{
    if (m_view->model()->rowCount() > 0 || !isLate({}))
        return;
    QRect wheel(0, 0, 24, 24);
    wheel.moveCenter(m_view->viewport()->rect().center());
    QPainter painter(m_view->viewport());
    drawSpinner(painter, wheel);
}
