/*
 * Makes one random disturbance: a pushed message, failing responses of the service or a failing
 * camera stream. The chosen function draws its details from the given Random, applies them and
 * returns a text that describes them.
 */
#include "random/RandomFaults.h"

#include "support/Push.h"
#include "support/WholeClient.h"

#include <iterator>

namespace tour {

namespace {

using testbed::Fault;
using testbed::StreamFault;

const char *const cameras[] = {"WW24011101", "WW24011102", "WW24011103", "WW24011107", "WW24011201",
                               "WW24011304", "WW24012104", "WW24012105", "WW24014001", "WW24014004"};

// The table has nine rows, and the last two are in reach in one call out of ten: together they
// come up in 0.1 * 2/9, about 2 % of the calls.
QString failRequests(Random &random)
{
    const struct
    {
        const char *name;
        Fault fault;
    } faults[] = {{"slow", {Fault::Slow, 200 + random.below(6000)}},
                  {"cut off", {Fault::CutOff}},
                  {"empty", {Fault::Empty}},
                  {"not JSON", {Fault::NotJson}},
                  {"moved", {Fault::Moved}},
                  {"repeated", {Fault::Repeated}},
                  {"refused", {Fault::Code, random.oneOf(std::initializer_list<int>{500, 1009, 3006, 34001, 34401})}},
                  {"session ended", {Fault::Code, 34102}},
                  {"wrong token", {Fault::WrongToken}}};
    // The last two end the session.
    auto [name, fault] = faults[random.below(int(std::size(faults)) - (random.happens(0.1) ? 0 : 2))];
    // The row was copied out of the const table, so the copy can be given its own number, 1 to 6.
    fault.times = 1 + random.below(6);
    service().addFault("*", fault);
    return QString("%1 responses are %2 (%3)").arg(fault.times).arg(name).arg(fault.value);
}

// Unlike the faults of requests, which are added for "*", this one is added for one of the ten
// cameras.
QString failStream(Random &random)
{
    const struct
    {
        const char *name;
        StreamFault fault;
    } faults[] = {{"stalls", {StreamFault::Stall, 1000 + random.below(9000)}},
                  {"is cut", {StreamFault::Cut}},
                  {"sends garbage", {StreamFault::Garbage}},
                  {"changes its size", {StreamFault::Resize}},
                  {"sends a huge frame", {StreamFault::Inflate, 900'000}},
                  {"sends no media", {StreamFault::NoMedia}},
                  {"reports an error", {StreamFault::Error, 3}},
                  {"is refused", {StreamFault::Refuse, 5}}};
    const auto &[name, fault] = random.oneOf(faults);
    const char *const camera = random.oneOf(cameras);
    service().relay().addFault(camera, fault);
    return QString("the stream of %1 %2").arg(camera, name);
}

QString pushMessage(Random &random)
{
    const char *const alarms[] = {"NOTIFY_DEVICE_ALARM", "ONE_CLICK_ALARM",   "ELEVATOR_ELECRIC_CAR_ALARM",
                                  "HIGH_THROW_ALARM",    "FAMILY_CARE_ALARM", "FACE_DETECT_ALARM",
                                  "HEALTH_CODE_ALARM",   "NOTIFY_OSD_SET"};
    const char *const notices[] = {"K1", "K2", "K2", "K3", "K4", "K4"};
    const char *code = random.oneOf(alarms), *camera = random.oneOf(cameras);
    // One message in ten is a notice. Of the other nine, a fifth come from the sensor, which is 18
    // % of all; 72 % stay an alarm for a camera.
    if (random.happens(0.1))
        code = random.oneOf(notices);
    else if (random.happens(0.2))
        code = "NOTIFY_DEVICE_ALARM", camera = "WW24014006"; // the smoke sensor
    push(code, camera);
    return QString("%1 is pushed for %2").arg(code, camera);
}

} // namespace

QString injectFault(Random &random)
{
    // 40 % are pushes, and the rest is halved: 30 % each for requests and streams.
    if (random.happens(0.4))
        return pushMessage(random);
    return random.happens(0.5) ? failRequests(random) : failStream(random);
}

} // namespace tour
