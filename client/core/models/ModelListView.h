#pragma once

#include "core/models/AlarmCards.h"
#include "core/models/CardGridModel.h"
#include "restmgr/RequestGuard.h"

#include <Wexholm/Context.h>

#include <QStringList>
#include <QThreadPool>

#include <atomic>
#include <vector>

struct Qv_DEVICE_INFO;

// One page of a device's alarm cards. Their images are fetched in the background, a few at a time and those in view
// first; the queue holds the jobs that wait. A sign-out empties the model.
class ModelListView : public CardGridModel<LISTVIEW_ITEM_INFO>, public Context<QVariantMap>
{
    Q_OBJECT

public:
    using Events = std::vector<const AlarmEvent *>;

    explicit ModelListView(QObject *parent = nullptr);
    ~ModelListView() override;

    void setColumnCount(int columns);
    void setRowsInView(int first, int last);

    // The user's selection. The views are not notified.
    void toggleCheck(const QModelIndex &index, int column, int columnsPerRow);
    void clearCheckState();
    int collectChecked(std::vector<LISTVIEW_ITEM_INFO> &checked) const; // appends; returns the number of all cards

    // The card that was clicked last.
    void setCurrentItem(const LISTVIEW_ITEM_INFO &card) { m_currentItem = card; }
    const LISTVIEW_ITEM_INFO &currentItem() const { return m_currentItem; }

    // Drops the cards, the waiting jobs and the pages that are still being fetched.
    void resetList();

    void AddItem(const QString &deviceId, const QString &picUrl, const QString &videoUrl, const QString &startTime,
                 const QString &endTime, const QString &deviceName, const QString &eventId, const QString &typeCode,
                 const QString &typeName, bool fromPage = false, int source = ALARM_SOURCE_NONE);

    // Replaces the cards by these alarms of a device, without a request. Only Larrow events need the cloud id.
    void showAlarms(const Qv_DEVICE_INFO &device, const QString &cloudId, AlarmSource source,
                    const std::vector<AlarmEvent> &alarms);

    // Any thread may call the page functions below while the model lives. They block it for their requests; the cards
    // then appear on the GUI thread, unless a newer page was asked for or the user has signed out.

    // Replace the cards by the first 20 of these events, the Jx ones first.
    void showJxAlarmListPage(const Qv_DEVICE_INFO &device, const Events &events);
    void showLarrowAlarmListPage(const Qv_DEVICE_INFO &device, const Events &events);
    void showJointPage(const Qv_DEVICE_INFO &device, const Events &jxEvents, const Events &larrowEvents);

    // Fetch a page of the period, newest alarms first; without any the cards stay. Times are "yyyy-MM-dd HH:mm:ss".
    // `pageStartTimes` has the time of each page's first alarm, or is empty. Pages count from 1; for Jx alarms page 0
    // appends to the cards. `earlierIds` are alarms of the same second that belong to earlier pages.
    void requestJxDeviceAlarmList(const QStringList &pageStartTimes, const QString &deviceId, const QString &startTime,
                                  const QString &endTime, int page, int pageSize, const QString &alarmType,
                                  const QStringList &earlierIds = {});
    void requestLarrowAlarmList(const QStringList &pageStartTimes, const Qv_DEVICE_INFO &device,
                                const QString &startTime, const QString &endTime, int page, int pageSize,
                                int eventType, // 0 for all types
                                const QStringList &earlierIds = {});

signals:
    void signalUpdateItems(QString eventId, QPixmap bytes);
    void signalGetThumbnailCallback();

protected slots:
    void OnUpdateItems(QString eventId, QPixmap bytes);
    void onGetThumbnailCallback();

private:
    friend class ThumbnailInfo;
    struct Page;

    int cardsPerRow() const override { return m_columnsPerRow; }
    void clearCards();
    bool takeJob(QVariantMap &job);
    bool isInView(const QString &eventId) const;
    void showPage(const Page &page, const RequestGuard &guard);
    void addCards(const Page &page, const std::vector<AlarmEvent> &events, AlarmSource source);
    void getThumbnailsInBatch(const Page &page, const std::vector<AlarmEvent> &events);

    int m_columnsPerRow = 1;
    int m_firstRowInView = 0, m_lastRowInView = 0;
    LISTVIEW_ITEM_INFO m_currentItem;
    RequestSeries m_pageRequests;
    std::atomic<int> m_clearCount{0}; // a running job gives up when it changes
    std::atomic<bool> m_isClosing{false};
    QThreadPool m_pool;
};
