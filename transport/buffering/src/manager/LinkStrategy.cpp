/*
 * Turns a JSON strategy into an ordered list of candidate links and answers questions about it,
 * such as which link is best or how often to switch. The position in the list is the rank, with
 * the first to try at the front and the best at the back. AddRtt feeds a sliding window of
 * round-trip times for each of the two peer-to-peer modes, and CheckRTTOK judges that window by
 * the candidate's threshold. The public methods take m_mutex, which is not recursive, so they must
 * not call each other. They share the private helpers, which expect the lock to be held already.
 */
#include "manager/LinkStrategy.h"

#include "common/Json.h"
#include "common/Log.h"

#include <algorithm>
#include <map>

namespace KESH {

namespace {

// What an element leaves out stays as the element before it had it.
void readCandidate(const Json::Value &element, LinkStrategy::Candidate &candidate)
{
    // The names must match in case. After {"type": "relay", "timeout": 8000}, an element {"type":
    // "P2P", "retryTimes": 3} also gets the timeout 8000.
    const std::map<std::string, int> modes = {{"P2P", CHANNEL_MODE_P2P},
                                              {"relay", CHANNEL_MODE_RELAY},
                                              {"reTurn", CHANNEL_MODE_RETURN},
                                              {"P2P_reTurn", CHANNEL_MODE_P2P_DYNAMIC},
                                              {"P2PLocal", CHANNEL_MODE_P2P_LOCAL}};
    candidate.type = StringMember(element, "type").value_or(candidate.type);
    if (const auto mode = modes.find(candidate.type); mode != modes.end())
        candidate.mode = mode->second;
    candidate.timeout = IntMember(element, "timeout").value_or(candidate.timeout);
    candidate.retryTimes = IntMember(element, "retryTimes").value_or(candidate.retryTimes);
    candidate.RTTThreshold = IntMember(element, "RTTThreshold").value_or(candidate.RTTThreshold);
    candidate.RTTCheckTimes = IntMember(element, "RTTCheckTimes").value_or(candidate.RTTCheckTimes);
}

} // namespace

// Text that cannot be parsed leaves the current strategy as it is. Round-trip times already
// collected are kept in either case.
void LinkStrategy::SetLinkStrategy(const std::string &json)
{
    CORVANE_LOG("live preview strategy:%s\n", json.c_str());
    const std::optional<Json::Value> root = ParseJsonObject(json);
    if (!root) {
        CORVANE_LOG("cannot parse json\n");
        return;
    }
    const Json::Value &option = Member(*root, "option");
    const Json::Value &list = Member(option, "candidates");

    const std::lock_guard lock(m_mutex);
    // An array replaces the whole list, so an empty one removes all candidates.
    if (list.isArray()) {
        m_candidates.clear();
        // Declared outside the loop so that each element starts from the values of the one before.
        Candidate candidate;
        for (const Json::Value &element : list) {
            readCandidate(element, candidate);
            CORVANE_LOG("idx[%zu]:mode:%d(%s),timeout:%d,retry:%d,rtt_thres:%d,check_times:%d\n", m_candidates.size(),
                        candidate.mode, candidate.type.c_str(), candidate.timeout, candidate.retryTimes,
                        candidate.RTTThreshold, candidate.RTTCheckTimes);
            m_candidates.push_back(candidate);
        }
    }
    // The two flags are read only if the option names candidates. A flag that is left out keeps
    // its value.
    if (!list.isNull()) {
        m_bAlwaysRelayFirst = BoolMember(option, "alwaysRelayFirst").value_or(m_bAlwaysRelayFirst);
        m_bThumbByP2P = BoolMember(option, "thumbByP2P").value_or(m_bThumbByP2P);
    }
    CORVANE_LOG("m_bAlwaysRelayFirst:%d, m_bThumbByP2P:%d\n", m_bAlwaysRelayFirst, m_bThumbByP2P);
}

// The caller must hold m_mutex, and the pointer must not be used after the lock is released,
// because SetLinkStrategy may replace the list. Null means that the mode is not listed. The same
// holds for last().
const LinkStrategy::Candidate *LinkStrategy::first(int mode) const
{
    const auto found = std::find_if(m_candidates.begin(), m_candidates.end(),
                                    [mode](const Candidate &candidate) { return candidate.mode == mode; });
    return found != m_candidates.end() ? &*found : nullptr;
}

const LinkStrategy::Candidate *LinkStrategy::last(int mode) const
{
    const auto found = std::find_if(m_candidates.rbegin(), m_candidates.rend(),
                                    [mode](const Candidate &candidate) { return candidate.mode == mode; });
    return found != m_candidates.rend() ? &*found : nullptr;
}

std::optional<LinkStrategy::Candidate> LinkStrategy::FirstCandidate() const
{
    const std::lock_guard lock(m_mutex);
    return m_candidates.empty() ? std::nullopt : std::optional(m_candidates.front());
}

std::optional<LinkStrategy::Candidate> LinkStrategy::BestCandidate() const
{
    const std::lock_guard lock(m_mutex);
    return m_candidates.empty() ? std::nullopt : std::optional(m_candidates.back());
}

// Zero also stands for a mode that is not listed, which CheckStartP2PPlayback takes as no time
// limit.
int LinkStrategy::TimeoutOf(int mode) const
{
    const std::lock_guard lock(m_mutex);
    const Candidate *candidate = first(mode);
    return candidate ? candidate->timeout : 0;
}

// One limit serves both modes, so the larger one counts: 2 retries for P2P and 4 for reTurn give
// 4. Without either the limit is 0.
int LinkStrategy::MaxSwitchTimes() const
{
    const std::lock_guard lock(m_mutex);
    const Candidate *direct = last(CHANNEL_MODE_P2P), *returned = last(CHANNEL_MODE_RETURN);
    return std::max(direct ? direct->retryTimes : 0, returned ? returned->retryTimes : 0);
}

// Needs the relay to fall back on and a direct link to move up to. A return or local link does not
// count as the latter.
bool LinkStrategy::SupportAutoSwitch() const
{
    const std::lock_guard lock(m_mutex);
    return first(CHANNEL_MODE_RELAY) && (first(CHANNEL_MODE_P2P_DYNAMIC) || first(CHANNEL_MODE_P2P));
}

bool LinkStrategy::SupportRelayToReturn() const
{
    const std::lock_guard lock(m_mutex);
    const Candidate *relay = last(CHANNEL_MODE_RELAY), *returned = last(CHANNEL_MODE_RETURN);
    // Both pointers lead into the same vector, so comparing them compares ranks. The order relay,
    // reTurn, P2P gives true, and reTurn, relay, P2P gives false.
    return relay && returned && relay < returned;
}

bool LinkStrategy::isAlwaysRelayFirst() const
{
    const std::lock_guard lock(m_mutex);
    return m_bAlwaysRelayFirst;
}

bool LinkStrategy::isThumbByP2P() const
{
    const std::lock_guard lock(m_mutex);
    return m_bThumbByP2P;
}

bool LinkStrategy::CheckRTTOK(int mode) const
{
    const std::lock_guard lock(m_mutex);
    for (const Candidate &candidate : m_candidates) {
        if (candidate.mode != mode)
            continue;
        // A threshold of -1 passes before any sample exists, so such a link need not wait for
        // measurements.
        if (candidate.RTTThreshold == -1)
            return true;
        CORVANE_LOG("mode:%d, thres:%d\n", mode, candidate.RTTThreshold);
        // Only these two modes have samples. A candidate of another mode can pass only through the
        // -1 above.
        if (mode == CHANNEL_MODE_P2P || mode == CHANNEL_MODE_RETURN)
            return CheckRttList(candidate.RTTThreshold, candidate.RTTCheckTimes,
                                mode == CHANNEL_MODE_P2P ? m_directRtts : m_returnRtts);
    }
    return false;
}

// Every sample in the window must pass, not their average. With a threshold of 200 and 3 checks,
// 120, 180, 200 passes, while 120, 250, 90 fails until the 250 has moved out. Too few samples
// count as a failure.
bool LinkStrategy::CheckRttList(int threshold, int checkTimes, const std::deque<int> &list)
{
    if (list.size() < static_cast<unsigned>(checkTimes)) {
        CORVANE_LOG("rttlist size:%zu,rttCheckTimes:%d\n", list.size(), checkTimes);
        return false;
    }
    for (std::size_t i = 0; i < list.size(); ++i) {
        CORVANE_LOG("rtt[%zu]=%d, thres=%d\n", i, list[i], threshold);
        if (list[i] > threshold)
            return false;
    }
    return true;
}

void LinkStrategy::AddRtt(int mode, int rtt)
{
    if (mode != CHANNEL_MODE_P2P && mode != CHANNEL_MODE_RETURN)
        return;
    const std::lock_guard lock(m_mutex);
    const Candidate *candidate = first(mode);
    std::deque<int> &list = mode == CHANNEL_MODE_P2P ? m_directRtts : m_returnRtts;
    list.push_back(rtt);
    // Dropping the oldest sample lets a link recover from a bad one after RTTCheckTimes good ones.
    // A mode that is not listed keeps just its latest sample.
    if (static_cast<int>(list.size()) > (candidate ? candidate->RTTCheckTimes : 1))
        list.pop_front();
}

void LinkStrategy::ClearRtt()
{
    const std::lock_guard lock(m_mutex);
    m_directRtts.clear();
    m_returnRtts.clear();
}

} // namespace KESH
