#pragma once

#include "restmgr/RequestGuard.h"

#include <functional>
#include <optional>
#include <vector>

// Requests that don't need each other's results are sent side by side, a few at a time, on threads of their own. The
// calling thread waits for them: on the GUI thread use these inside waitForBackground or RunTaskInside.

// Sends all pages of a list to `deliver`, in their order and as soon as they come. The first page is fetched alone,
// since it tells how many there are.
//
//     const RequestGuard guard(this, m_lists);
//     const bool isComplete = fetchPages<QJsonObject>(
//         guard,
//         [&](int page) { return fetchFaces(page + 1); }, // on several threads; nothing after a failure
//         [](const QJsonObject &first) { return (GetJsonInt(first, "total") + pageSize - 1) / pageSize; },
//         [&](QJsonObject page) { append(page); }); // on the calling thread
//
// Returns false when a page has failed or the guard has ended. Nothing more is delivered then, and the running requests
// are aborted; who needs all or nothing collects the pages first. The count comes from a service: limit it.
template <typename Page, typename Fetch, typename CountPages, typename Deliver>
bool fetchPages(const RequestGuard &guard, const Fetch &fetch, const CountPages &countPages, const Deliver &deliver);

// Calls request(0) to request(count - 1) on several threads, and deliver(0), deliver(1) and so on on the calling one,
// each as soon as its request and all before it have returned true. The result is that of fetchPages. What may appear
// in any order, like pictures, is better shown by `request` itself; it returns true if the others shall go on.
bool requestSideBySide(const RequestGuard &guard, int count, const std::function<bool(int)> &request,
                       const std::function<void(int)> &deliver = {});

// The same for a few different requests, which all start at once.
bool requestSideBySide(const RequestGuard &guard, const std::vector<std::function<bool()>> &requests);

// The same for requests of which each may fail alone.
void runSideBySide(const RequestGuard &guard, const std::vector<std::function<void()>> &requests);

template <typename Page, typename Fetch, typename CountPages, typename Deliver>
bool fetchPages(const RequestGuard &guard, const Fetch &fetch, const CountPages &countPages, const Deliver &deliver)
{
    std::optional<Page> first = fetch(0);
    if (!first || !guard.isWanted())
        return false;
    const int count = countPages(*first);
    deliver(std::move(*first));
    if (count <= 1)
        return guard.isWanted();
    std::vector<std::optional<Page>> others(count - 1);
    return requestSideBySide(
        guard, count - 1, [&](int index) { return (others[index] = fetch(index + 1)).has_value(); },
        [&](int index) {
            deliver(std::move(*others[index]));
            others[index].reset();
        });
}
