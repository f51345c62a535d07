/*
 * Runs each request on a background worker and hands its result back through QvDataCore, while a
 * local event loop holds the caller until the last response is shown or 300 ms have passed.
 */
#include "MenuRequests.h"

#include "core/QvDataCore.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"

#include <QEventLoop>
#include <QPointer>
#include <QTimer>

namespace {

constexpr std::chrono::milliseconds patience(300);

} // namespace

void sendMenuRequests(const RequestGuard &guard, const std::vector<MenuRequest> &requests)
{
    if (requests.empty())
        return;
    QEventLoop loop;
    const auto waitingCount = std::make_shared<std::size_t>(requests.size());
    for (const MenuRequest &request : requests) {
        // A late response finds the loop destroyed and the pointer null, so it only shows itself.
        runInBackground([=, waiting = QPointer<QEventLoop>(&loop)] {
            QvDataCore::Instance()->Deliver(guard, [=, show = request()] {
                show();
                if (--*waitingCount == 0 && waiting)
                    waiting->quit();
            });
        });
    }
    QTimer::singleShot(patience, &loop, &QEventLoop::quit);
    loop.exec();
}
