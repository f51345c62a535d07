#pragma once

#include "common/MsgListManager.h"
#include "protocol/Commands.h"
#include "protocol/TimelineReply.h"
#include "relay/SessionContext.h"

#include <condition_variable>

namespace KESH {

// Questions to the camera. A query blocks its caller's thread while the session thread sends the request and stores
// the reply. One query of each kind runs at a time; results are 0 or a TcpBufferError.
class DeviceQueries
{
public:
    // In access-point mode the section query travels through `messages`.
    DeviceQueries(const SessionContext &session, MsgListManager &messages);

    int GetTimelineSectionList(const _TCP_INTIMELINEPARAM *in, _TCP_OUTTIMELINEPARAM *out, const char *requestId,
                               int timeout);
    int GetTimelineEventList(const _TCP_INTIMELINEPARAM *in, _TCP_OUTTIMELINEPARAM *out, const char *requestId,
                             int timeout);
    int GetSDCardStatus(SDCardInfo_t *info, const char *requestId);
    int RemoteSuspend();
    // Does not wait: the images arrive through the type callback.
    int getFaceImage(int count, int span);

    // Ends the timeline and memory-card queries and returns when their callers have left.
    void StopQuery();
    bool supportsP2PThumbnails() const { return m_supportsP2PThumbnails; }

    // For the session thread.
    void askForFeatures();
    std::string nextMessage();
    void DealwithCameraCmd(const std::string &json);
    void handleTimelineReply(std::string_view payload, bool isEventList);
    void handleAPModeTimeline(const Json::Value &json);

private:
    struct TimelineQuery
    {
        bool isRunning = false;
        bool isRequestPending = false;
        _TCP_INTIMELINEPARAM range{};
        std::string requestId;
        std::optional<TimelineReply> reply;
    };

    struct SDCardQuery
    {
        bool isRunning = false;
        bool isRequestPending = false;
        std::string requestId;
        std::optional<int> result;
        SDCardInfo_t info{};
    };

    int queryTimeline(TimelineQuery &query, const _TCP_INTIMELINEPARAM &in, const char *requestId, int timeout,
                      TimelineReply &reply);
    MsgListManager::RecordPtr apGetTimelineSectionList(const _TCP_INTIMELINEPARAM &in, int timeout);
    void storeTimeline(TimelineQuery &query, const char *name, std::optional<TimelineReply> reply);
    std::string timelineRequest(TimelineQuery &query, CameraQuery type, const char *purpose) const;
    std::string cameraRequest(CameraQuery type, Json::Value request, const std::string &requestId,
                              const char *purpose) const;
    bool isInterrupted() const { return m_stopRequests > 0 || m_session.isStopping(); }

    const SessionContext &m_session;
    MsgListManager &m_messages;
    std::atomic<bool> m_supportsP2PThumbnails{false};

    std::mutex m_mutex; // guards all below
    std::condition_variable m_changed;
    int m_stopRequests = 0;
    TimelineQuery m_sections;
    TimelineQuery m_events;
    SDCardQuery m_sdCard;
    bool m_isSuspendPending = false;
    std::optional<int> m_suspendResult;
    std::optional<std::pair<int, int>> m_faceRequest; // count and span
    bool m_isFeatureQueryPending = false;
};

} // namespace KESH
