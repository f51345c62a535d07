/*
 * Sends the cloud requests that wake, control and stop the streams of GB devices and that move
 * their cameras. A successful wake-up yields a shared, constant GBDeviceExt, whose id and token
 * the later requests carry. Work that must not hold up its caller goes to one of two thread pools,
 * and the caller waits on a future only until a time limit or a cancellation. What it has given up
 * on still runs to its end on the worker.
 */
#include "streams/GbSubscription.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/GBApi.pb.h"

#include <PlatformOs/Threads.h>

#include <QDeadlineTimer>
#include <QThreadPool>

#include <atomic>
#include <future>

namespace gbstream {

namespace {

// These numbers are sent as the type of the request, so they can't be renumbered freely.
enum WakeUpType { Live = 1, Playback = 2 };

constexpr int parallelRequests = 64; // one for each window
constexpr int noResponse = -1;
constexpr std::chrono::seconds stopWait{1};
constexpr std::chrono::seconds ptzWait{1};
constexpr std::chrono::milliseconds cancelCheckInterval{50};

// The pools made here are never deleted: the destructor of a QThreadPool waits for its tasks, so a
// slow request could hold up the exit.
QThreadPool *makePool(int threadCount)
{
    auto *pool = new QThreadPool;
    pool->setMaxThreadCount(threadCount);
    return pool;
}

QThreadPool &workers()
{
    static QThreadPool *const pool = makePool(parallelRequests);
    return *pool;
}

// One thread, so that no stop overtakes its move: the camera would go on turning.
QThreadPool &ptzWorker()
{
    static QThreadPool *const pool = makePool(1);
    return *pool;
}

// A packaged_task can only be moved, while the pool's function has to be copyable, hence the
// shared pointer. Unlike a future of std::async, the returned one doesn't wait in its destructor,
// so callers may simply drop it.
template <typename Function>
auto runOnWorker(Function function, QThreadPool &pool = workers())
{
    const auto task = std::make_shared<std::packaged_task<decltype(function())()>>(std::move(function));
    auto result = task->get_future();
    pool.start([task] {
        os::prepareThread("gb request");
        (*task)();
    });
    return result;
}

// Fills in what both kinds of wake-up have in common; `request` already holds the times of a
// playback. Null when the REST status is not 0.
GbIds wake(const std::string &accessId, WakeUpType type, iot::gb::GBWakeupReq request)
{
    request.mutable_data()->set_accessid(accessId);
    request.mutable_data()->set_type(type);
    iot::gb::GBWakeupResp response;
    if (CRestApiInterface::Instance()->GBPlay(request, response) != 0)
        return nullptr;
    const auto &data = response.data();
    // The values follow the order of the fields in GBDeviceExt. Five of them are strings, so a
    // mix-up would compile.
    return std::make_shared<GBDeviceExt>(GBDeviceExt{data.subscribeid(), data.subscribetoken(), data.wanrelayip(),
                                                     data.wanrelayipv6(), accessId, data.sslrelayport()});
}

} // namespace

GbIds wakeLive(const std::string &accessId)
{
    return wake(accessId, Live, {});
}

GbIds wakePlayback(const std::string &accessId, std::int64_t start, std::int64_t end)
{
    iot::gb::GBWakeupReq request;
    // The request takes whole seconds as text: 1700000000999 becomes "1700000000".
    request.mutable_data()->set_starttime(std::to_string(start / 1000));
    request.mutable_data()->set_endtime(std::to_string(end / 1000));
    return wake(accessId, Playback, request);
}

GbIds wakeUnless(const std::function<bool()> &isCancelled, std::function<GbIds()> wake)
{
    // Set by whichever comes first, the response or the cancellation.
    const auto isDecided = std::make_shared<std::atomic<bool>>(false);
    std::future<GbIds> result = runOnWorker([isDecided, wake = std::move(wake)] {
        const GbIds ids = wake();
        // A previous value of true means that the caller has already left with null. Nobody else
        // knows these ids then, so the stream has to be stopped here.
        if (isDecided->exchange(true) && ids)
            stop(*ids);
        return ids;
    });
    while (result.wait_for(cancelCheckInterval) != std::future_status::ready) {
        // When the worker has decided first, the cancellation comes too late: the loop goes on
        // until the result is ready, and the caller gets the ids and has to stop the stream.
        if (isCancelled() && !isDecided->exchange(true))
            return nullptr;
    }
    return result.get();
}

int control(const GBDeviceExt &ids, const std::string &type, const std::string &scale)
{
    iot::gb::GBPlaybackCtrlReq request;
    auto &data = *request.mutable_data();
    data.set_subscribeid(ids.subscribeId);
    data.set_subscribetoken(ids.subscribeToken);
    data.set_type(type);
    if (!scale.empty())
        data.set_scale(scale);
    iot::gb::GBPlaybackCtrlResp response;
    return CRestApiInterface::Instance()->GBPlaybackControl(request, response);
}

void stop(const GBDeviceExt &ids)
{
    iot::gb::GBStopReq request;
    request.mutable_data()->set_subscribeid(ids.subscribeId);
    request.mutable_data()->set_subscribetoken(ids.subscribeToken);
    iot::gb::GBStopResp response;
    CRestApiInterface::Instance()->GBStop(request, response);
}

// One worker stops the streams one after another. The pointers must not be null.
void stopAll(std::vector<GbIds> subscriptions)
{
    if (subscriptions.empty())
        return;
    const std::future<void> done = runOnWorker([subscriptions = std::move(subscriptions)] {
        for (const GbIds &ids : subscriptions)
            stop(*ids);
    });
    done.wait_for(stopWait);
}

void waitForAll()
{
    // Includes tasks that are still queued, and has no time limit.
    workers().waitForDone();
    ptzWorker().waitForDone();
}

std::optional<int> ptzCode(int direction)
{
    // Direction 1 becomes 3, 2 becomes 4, 3 becomes 1 and 4 becomes 2. Values such as 0 or 5 never
    // reach the array.
    constexpr int codes[] = {3, 4, 1, 2};
    return direction >= 1 && direction <= 4 ? std::optional(codes[direction - 1]) : std::nullopt;
}

int movePtz(const std::string &accessId, const GbIds &ids, int code)
{
    constexpr int fullSpeed = 255;
    iot::gb::GBPtzReq request;
    auto &data = *request.mutable_data();
    data.set_subscribeid(ids ? ids->subscribeId : "");
    data.set_subscribetoken(ids ? ids->subscribeToken : "");
    data.set_accessid(accessId);
    data.set_code(code);
    data.set_speed(fullSpeed);
    // The time limit starts here, not when the worker gets to the task, so time spent in the queue
    // counts. A move that has waited longer than a second is dropped, but a stop is sent however
    // late it is, or the camera would go on turning.
    const auto send = [request, limit = QDeadlineTimer(ptzWait)] {
        if (request.data().code() != 0 && limit.hasExpired()) // a later move would surprise the operator
            return noResponse;
        iot::gb::GBPtzResp response;
        return CRestApiInterface::Instance()->GBPtzControl(request, response);
    };
    std::future<int> result = runOnWorker(send, ptzWorker());
    // After a timeout the task stays with the worker, so noResponse doesn't mean that the camera
    // won't move.
    return result.wait_for(ptzWait) == std::future_status::ready ? result.get() : noResponse;
}

} // namespace gbstream
