#pragma once

#include <Corvane/Types.h>

#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace KESH {

// The links that a stream may use, from the first to try to the best, and the recent round-trip times that say whether
// a peer-to-peer link is good enough. Thread-safe.
class LinkStrategy
{
public:
    struct Candidate
    {
        int mode = CHANNEL_MODE_NONE;
        std::string type;
        int timeout = 0;
        int retryTimes = 0;
        int RTTThreshold = 0;  // -1 accepts any round-trip time
        int RTTCheckTimes = 1; // how many samples must be there and pass
    };

    // {"option": {"candidates": [...], "alwaysRelayFirst": false, "thumbByP2P": false}}
    void SetLinkStrategy(const std::string &json);

    std::optional<Candidate> FirstCandidate() const;
    std::optional<Candidate> BestCandidate() const;
    int TimeoutOf(int mode) const;
    int MaxSwitchTimes() const;
    bool SupportAutoSwitch() const;
    bool SupportRelayToReturn() const;
    bool isAlwaysRelayFirst() const;
    bool isThumbByP2P() const;

    bool CheckRTTOK(int mode) const;
    void AddRtt(int mode, int rtt);
    void ClearRtt();

private:
    static bool CheckRttList(int threshold, int checkTimes, const std::deque<int> &list);
    const Candidate *first(int mode) const;
    const Candidate *last(int mode) const;

    mutable std::mutex m_mutex; // guards all below
    std::vector<Candidate> m_candidates;
    std::deque<int> m_directRtts; // oldest first
    std::deque<int> m_returnRtts;
    bool m_bAlwaysRelayFirst = false;
    bool m_bThumbByP2P = false;
};

} // namespace KESH
