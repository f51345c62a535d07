#include "core/models/ModelListView.h"

#include "core/QvDataCore.h"
#include "core/models/ThumbnailInfo.h"

namespace {

constexpr int thumbnailThreads = 8;
constexpr int notifyInterval = 5; // milliseconds

} // namespace

ModelListView::ModelListView(QObject *parent) : CardGridModel(parent)
{
    m_pool.setMaxThreadCount(thumbnailThreads);
    m_pool.setExpiryTimeout(-1); // starting a thread again could hold up the GUI thread
    connect(this, &ModelListView::signalUpdateItems, this, &ModelListView::OnUpdateItems);
    connect(this, &ModelListView::signalGetThumbnailCallback, this, &ModelListView::onGetThumbnailCallback);
    connect(QvDataCore::Instance(), &QvDataCore::signalResetModel, this, [this](void *target) {
        if (target) // a sign-out names no model
            return;
        m_currentItem = {};
        resetList();
    });
    SetNotifyMsgCallback([](void *model) { emit static_cast<ModelListView *>(model)->signalGetThumbnailCallback(); },
                         this, notifyInterval);
}

ModelListView::~ModelListView()
{
    m_isClosing = true;
    StopNotify();
    ClearContext();
    m_pool.waitForDone();
}

void ModelListView::setColumnCount(int columns)
{
    columns = qMax(1, columns);
    if (columns == m_columnsPerRow)
        return;
    // Rows come and go at the end instead of a reset, which would scroll the view to the top.
    const int oldRows = rowCount(), newRows = rowsFor(cardCount(), columns);
    if (newRows > oldRows)
        beginInsertRows({}, oldRows, newRows - 1);
    else if (newRows < oldRows)
        beginRemoveRows({}, newRows, oldRows - 1);
    m_columnsPerRow = columns;
    if (newRows > oldRows)
        endInsertRows();
    else if (newRows < oldRows)
        endRemoveRows();
    emit dataChanged(index(0), index(newRows - 1));
}

void ModelListView::setRowsInView(int first, int last)
{
    m_firstRowInView = first;
    m_lastRowInView = last;
}

void ModelListView::toggleCheck(const QModelIndex &index, int column, int columnsPerRow)
{
    const int number = cardNumber(index, column, columnsPerRow);
    if (number >= 0)
        m_cards[number].checked = !m_cards[number].checked;
}

void ModelListView::clearCheckState()
{
    for (LISTVIEW_ITEM_INFO &card : m_cards)
        card.checked = 0;
}

int ModelListView::collectChecked(std::vector<LISTVIEW_ITEM_INFO> &checked) const
{
    std::copy_if(m_cards.begin(), m_cards.end(), std::back_inserter(checked),
                 [](const LISTVIEW_ITEM_INFO &card) { return card.checked; });
    return cardCount();
}

void ModelListView::resetList()
{
    m_pageRequests.cancel();
    clearCards();
}

void ModelListView::clearCards()
{
    ClearContext();
    ++m_clearCount;
    resetCards();
}

void ModelListView::AddItem(const QString &deviceId, const QString &picUrl, const QString &videoUrl,
                            const QString &startTime, const QString &endTime, const QString &deviceName,
                            const QString &eventId, const QString &typeCode, const QString &typeName, bool fromPage,
                            int source)
{
    const int rows = rowCount();
    const bool startsRow = cardCount() % m_columnsPerRow == 0;
    if (startsRow)
        beginInsertRows({}, rows, rows);
    m_cards.push_back({0, deviceId, picUrl, videoUrl, startTime, endTime, deviceName, eventId, typeCode, typeName,
                       QPixmap(), 0, fromPage, fromPage ? source : ALARM_SOURCE_NONE});
    if (startsRow)
        endInsertRows();
    else
        emit dataChanged(index(rows - 1), index(rows - 1));
}

void ModelListView::OnUpdateItems(QString eventId, QPixmap bytes)
{
    const auto card = std::find_if(m_cards.begin(), m_cards.end(),
                                   [&eventId](const LISTVIEW_ITEM_INFO &card) { return card.eventId == eventId; });
    if (card == m_cards.end())
        return;
    card->thumbnail = bytes;
    announceLayoutChange();
}

// The queue notifies again while jobs wait, so nothing has to pile up in the pool.
void ModelListView::onGetThumbnailCallback()
{
    QVariantMap job;
    if (m_pool.activeThreadCount() < m_pool.maxThreadCount() && takeJob(job))
        m_pool.start(new ThumbnailInfo(*this, job));
}

// The oldest whose card is in view, or else the oldest. False when there is none.
bool ModelListView::takeJob(QVariantMap &job)
{
    std::vector<QVariantMap> jobs;
    for (QVariantMap waiting; PopContext(waiting);)
        jobs.push_back(waiting);
    if (jobs.empty())
        return false;
    auto chosen = std::find_if(jobs.begin(), jobs.end(),
                               [this](const QVariantMap &waiting) { return isInView(waiting["eventId"].toString()); });
    if (chosen == jobs.end())
        chosen = jobs.begin();
    job = *chosen;
    jobs.erase(chosen);
    for (auto waiting = jobs.rbegin(); waiting != jobs.rend(); ++waiting)
        PushContext(*waiting, true);
    return true;
}

bool ModelListView::isInView(const QString &eventId) const
{
    for (int row = m_firstRowInView; row <= m_lastRowInView; ++row) {
        for (int column = 0; column < m_columnsPerRow; ++column) {
            const int number = cardNumber(index(row), column, m_columnsPerRow);
            if (number >= 0 && m_cards[number].eventId == eventId)
                return true;
        }
    }
    return false;
}
