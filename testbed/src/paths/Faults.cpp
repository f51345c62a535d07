/*
 * Takes orders for misbehaviour from test clients and stores them in the shared state. Each
 * handler reads the fields of one request, turns them into a value and passes it to the state's
 * fault list, its relay or its distance object; carrying a fault out is not done here. The two
 * fault handlers translate a word into an enumerator with a table and refuse words that the table
 * lacks.
 */
#include "../Checks.h"
#include "../Distance.h"
#include "../Paths.h"

#include <cstdlib>

namespace testbed {

namespace {

// Lets faults be requested over HTTP, from a command line.
Reply addFault(Call &call)
{
    // Built once, on the first call. A new kind needs an entry here and a mention in the refusal
    // below, which spells the words out by hand.
    static const std::map<std::string, Fault::Kind> kinds = {{"slow", Fault::Slow},
                                                             {"cut-off", Fault::CutOff},
                                                             {"empty", Fault::Empty},
                                                             {"not-json", Fault::NotJson},
                                                             {"wrong-token", Fault::WrongToken},
                                                             {"repeated", Fault::Repeated},
                                                             {"moved", Fault::Moved},
                                                             {"stall", Fault::Stall},
                                                             {"resize", Fault::Resize},
                                                             {"late", Fault::Late},
                                                             {"busy", Fault::Busy},
                                                             {"code", Fault::Code}};
    const auto kind = kinds.find(text(call.fields, "fault"));
    // An unknown word ends the request before the state is touched.
    if (kind == kinds.end())
        throw Refusal{InvalidParameter, "\"fault\" is slow, cut-off, empty, not-json, moved, wrong-token, repeated, "
                                        "stall, resize, late, busy or code"};
    // Both are optional, with different defaults: a missing "value" becomes 0, as atoi gives 0 for
    // empty text, while a missing "times" becomes 1. So "fault=slow&value=500&times=3" stores 500
    // and 3, and "fault=empty" alone stores 0 and 1.
    const std::string value = optionalText(call.fields, "value"), times = optionalText(call.fields, "times");
    call.state.faults.add(text(call.fields, "path"),
                          {kind->second, std::atoi(value.c_str()), times.empty() ? 1 : std::atoi(times.c_str())});
    return answer(0);
}

// Works like addFault, but the fault goes to the relay and has no count. Without "camera", the
// relay gets an empty text as the camera, and without "value" a 0.
Reply addStreamFault(Call &call)
{
    static const std::map<std::string, StreamFault::Kind> kinds = {
        {"stall", StreamFault::Stall},        {"cut", StreamFault::Cut},
        {"garbage", StreamFault::Garbage},    {"resize", StreamFault::Resize},
        {"no-media", StreamFault::NoMedia},   {"error", StreamFault::Error},
        {"late", StreamFault::Late},          {"refuse", StreamFault::Refuse},
        {"peer-cut", StreamFault::PeerCut},   {"peer-late", StreamFault::PeerLate},
        {"peer-deaf", StreamFault::PeerDeaf}, {"peer-silent", StreamFault::PeerSilent},
        {"peer-full", StreamFault::PeerFull}};
    const auto kind = kinds.find(text(call.fields, "fault"));
    if (kind == kinds.end())
        throw Refusal{InvalidParameter,
                      "\"fault\" is stall, cut, garbage, resize, no-media, late, error, refuse, peer-cut, "
                      "peer-late, peer-deaf, peer-silent or peer-full"};
    call.state.relay->addFault(optionalText(call.fields, "camera"),
                               {kind->second, std::atoi(optionalText(call.fields, "value").c_str())});
    return answer(0);
}

Reply setDistance(Call &call)
{
    // Replaces the former setting rather than adding to it. Text that does not start with a number
    // counts as 0 milliseconds.
    call.state.distance->set(std::chrono::milliseconds(std::atoi(text(call.fields, "milliseconds").c_str())));
    return answer(0);
}

} // namespace

void addFaults(Paths &paths)
{
    paths.add("POST", "testbed/stream-faults", openToAll, addStreamFault);
    paths.add("POST", "testbed/faults", openToAll, addFault);
    paths.add("POST", "testbed/distance", openToAll, setDistance);
}

} // namespace testbed
