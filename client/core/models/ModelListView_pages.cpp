/*
 * Turns alarms, whether the caller has them or they still have to be fetched, into the cards of
 * one page. Each public entry point takes a RequestGuard first, gathers what it needs in a Page
 * and hands both to showPage. There the work moves to the GUI thread, the guard is asked again,
 * and the JX cards are placed before the Larrow cards until the page is full. Image jobs are
 * pushed last: JX events one by one with their picture address, Larrow events in batches by
 * region.
 */
#include "core/models/AlarmQueries.h"
#include "core/models/ModelListView.h"
#include "core/models/ThumbnailInfo.h"
#include "records/DeviceMgr.h"

#include <Gorrin/TimeText.h>
#include <Pennock/TextField.h>
#include <Tervain/Logger.h>

#include <algorithm>
#include <optional>

// Filling the model with a page of alarms.

struct ModelListView::Page
{
    // A page owns copies of everything, so it can wait in the event queue after its maker has
    // returned.
    QString deviceId;
    std::string deviceToken; // for the images of Larrow events, like the next
    QString cloudId;
    std::vector<AlarmEvent> jxEvents;
    std::vector<AlarmEvent> larrowEvents;
    int size = 20;
    bool fromPage = false;
    // When false, the cards already shown stay and the new ones only fill the places left.
    bool replacesCards = true;
};

namespace {

// The list of events may have renewed the token since the record was copied.
std::string presentToken(const Qv_DEVICE_INFO &device)
{
    const QString token = DeviceMgr::Instance()->GetDevice(device.deviceId)->getToken();
    // The copied record's token serves as long as the registry has none.
    return token.isEmpty() ? device.detail.token : token.toStdString();
}

// Copies the events themselves, not the pointers, so the page does not depend on how long the
// caller's objects live. The pointers must not be null.
std::vector<AlarmEvent> copies(const ModelListView::Events &events)
{
    std::vector<AlarmEvent> list;
    for (const AlarmEvent *event : events)
        list.push_back(*event);
    return list;
}

std::vector<AlarmEvent> firstOf(const std::vector<AlarmEvent> &events, int count)
{
    // The bound keeps the range inside the vector: 8 events with 5 places left give 5, with 20
    // left give 8, and a negative count gives none.
    return {events.begin(), events.begin() + qBound(0, count, int(events.size()))};
}

std::vector<AlarmEvent> without(std::vector<AlarmEvent> events, const QStringList &ids)
{
    const auto isListed = [&ids](const AlarmEvent &event) { return ids.contains(event.eventId); };
    events.erase(std::remove_if(events.begin(), events.end(), isListed), events.end());
    return events;
}

// A page ends with the second of its first alarm. Nothing when that is not known.
std::optional<AlarmPeriod> periodOfPage(const QStringList &pageStartTimes, const QString &startTime,
                                        const QString &endTime, int page)
{
    // Times must be in Gorrin::timeFormat; other text parses to an invalid QDateTime, which ends
    // in nullopt below.
    AlarmPeriod period = {QDateTime::fromString(startTime, Gorrin::timeFormat),
                          QDateTime::fromString(endTime, Gorrin::timeFormat)};
    // Page 0, or an empty list of start times, keeps the end that was asked for. Page 2 reads
    // entry 1. QStringList::value gives an empty string for an entry that is not there, where
    // operator[] would go out of range.
    if (!pageStartTimes.isEmpty() && page > 0)
        period.end = endToInclude(QDateTime::fromString(pageStartTimes.value(page - 1), Gorrin::timeFormat));
    if (!period.start.isValid() || !period.end.isValid())
        return std::nullopt;
    return period;
}

} // namespace

// The source decides which of the two lists is filled, and with it whether the cards get addresses
// or batch images. An empty list of alarms still reaches showPage and clears the cards.
void ModelListView::showAlarms(const Qv_DEVICE_INFO &device, const QString &cloudId, AlarmSource source,
                               const std::vector<AlarmEvent> &alarms)
{
    const RequestGuard guard(this, m_pageRequests);
    Page page;
    page.deviceId = textOf(device.deviceId);
    page.deviceToken = presentToken(device);
    page.cloudId = cloudId;
    (source == ALARM_SOURCE_JX ? page.jxEvents : page.larrowEvents) = alarms;
    showPage(page, guard);
}

void ModelListView::showJxAlarmListPage(const Qv_DEVICE_INFO &device, const Events &events)
{
    showJointPage(device, events, {});
}

void ModelListView::showLarrowAlarmListPage(const Qv_DEVICE_INFO &device, const Events &events)
{
    showJointPage(device, {}, events);
}

// Serves both public variants, which pass an empty list for the other source. The events are
// copied here, before anything can be queued.
void ModelListView::showJointPage(const Qv_DEVICE_INFO &device, const Events &jxEvents, const Events &larrowEvents)
{
    const RequestGuard guard(this, m_pageRequests);
    Page page;
    page.deviceId = textOf(device.deviceId);
    page.deviceToken = presentToken(device);
    page.jxEvents = copies(jxEvents);
    page.larrowEvents = copies(larrowEvents);
    page.fromPage = true;
    // Only the image jobs of Larrow events use the cloud id, so a page of JX events does without
    // it.
    if (!larrowEvents.empty())
        page.cloudId = cloudIdOf(device);
    if (guard.isWanted())
        showPage(page, guard);
}

void ModelListView::requestJxDeviceAlarmList(const QStringList &pageStartTimes, const QString &deviceId,
                                             const QString &startTime, const QString &endTime, int page, int pageSize,
                                             const QString &alarmType, const QStringList &earlierIds)
{
    const RequestGuard guard(this, m_pageRequests);
    const std::optional<AlarmPeriod> period = periodOfPage(pageStartTimes, startTime, endTime, page);
    if (!period)
        return;
    Page found;
    found.deviceId = deviceId;
    found.size = pageSize;
    // Page 0 adds to the cards that are there; later pages start from an empty list.
    found.replacesCards = page > 0;
    // Alarms listed in earlierIds may come back, because the period includes the second at which
    // the page ends. Asking for 20 + 3 leaves a full page of 20 after three are dropped; if fewer
    // are dropped, showPage cuts the surplus.
    const int count = pageSize + earlierIds.size();
    found.jxEvents = without(fetchJxAlarms(found.deviceId, *period, count, alarmType, guard), earlierIds);
    // When nothing is found the cards stay as they are, even on a page that would replace them.
    if (guard.isWanted() && !found.jxEvents.empty())
        showPage(found, guard);
}

void ModelListView::requestLarrowAlarmList(const QStringList &pageStartTimes, const Qv_DEVICE_INFO &device,
                                           const QString &startTime, const QString &endTime, int page, int pageSize,
                                           int eventType, const QStringList &earlierIds)
{
    const RequestGuard guard(this, m_pageRequests);
    const std::optional<AlarmPeriod> period = periodOfPage(pageStartTimes, startTime, endTime, page);
    if (!period)
        return;
    const Qv_DEVICE_INFO record = device; // the caller's may change during the requests
    Page found;
    found.deviceId = textOf(record.deviceId);
    found.cloudId = cloudIdOf(record);
    // Asked again before the events are fetched, so that an unwanted request stops here.
    if (!guard.isWanted())
        return;
    found.size = pageSize;
    const int count = pageSize + earlierIds.size();
    found.larrowEvents = without(fetchLarrowEvents(record, found.cloudId, *period, count, eventType), earlierIds);
    // Read only after the fetch, which may have renewed the token.
    found.deviceToken = presentToken(record);
    if (guard.isWanted() && !found.larrowEvents.empty())
        showPage(found, guard);
}

// Runs at once on the GUI thread, and is queued to it from any other.
void ModelListView::showPage(const Page &page, const RequestGuard &guard)
{
    // Page and guard are captured by value, since a queued call runs after the caller's locals are
    // gone.
    QMetaObject::invokeMethod(this, [this, page, guard] {
        // The request may have lost its purpose while the call was queued, so this comes before
        // any card is touched.
        if (!guard.isWanted())
            return;
        if (page.replacesCards)
            clearCards();
        // Clearing comes first because the free places are counted from the cards present. With
        // size 20 and 15 cards kept, at most 5 events are taken.
        const std::vector<AlarmEvent> jxEvents = firstOf(page.jxEvents, page.size - cardCount());
        addCards(page, jxEvents, ALARM_SOURCE_JX);
        for (const AlarmEvent &event : jxEvents)
            PushContext(ThumbnailInfo::imageJob(event.eventId, event.picUrl), false);

        // Counted anew after the JX cards: if they took 14 of 20 places, 6 are left for Larrow
        // events.
        const std::vector<AlarmEvent> larrowEvents = firstOf(page.larrowEvents, page.size - cardCount());
        addCards(page, larrowEvents, ALARM_SOURCE_LARROW);
        if (!larrowEvents.empty())
            getThumbnailsInBatch(page, larrowEvents);
    });
}

void ModelListView::addCards(const Page &page, const std::vector<AlarmEvent> &events, AlarmSource source)
{
    const QString deviceName = DeviceMgr::Instance()->GetDevice(page.deviceId)->getDeviceName();
    const bool hasUrls = source == ALARM_SOURCE_JX;
    for (const AlarmEvent &event : events) {
        // Larrow cards start without addresses; their pictures are asked for by event id in
        // getThumbnailsInBatch.
        AddItem(page.deviceId, hasUrls ? event.picUrl : QString(), hasUrls ? event.videoUrl : QString(),
                Gorrin::timeText(event.startTime), Gorrin::timeText(event.endTime), deviceName, event.eventId,
                event.typeCode, event.typeName.isEmpty() ? tr("Another Alarm") : event.typeName, page.fromPage, source);
    }
}

// Each region has the images of its own events.
void ModelListView::getThumbnailsInBatch(const Page &page, const std::vector<AlarmEvent> &events)
{
    Log::info("ModelListView::getThumbnailsInBatch", "event_list().size={}", events.size());
    // Events of regions a, b, a become two jobs, one with two ids and one with a single id. The
    // order of the events is kept within a region.
    std::map<std::string, QStringList> idsByRegion;
    for (const AlarmEvent &event : events)
        idsByRegion[event.region].append(event.eventId);
    for (const auto &[region, eventIds] : idsByRegion)
        PushContext(ThumbnailInfo::larrowJob(page.deviceId, page.cloudId, page.deviceToken, region, eventIds), false);
}
