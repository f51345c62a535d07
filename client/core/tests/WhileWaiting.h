#pragma once

#include <Testbed/Service.h>

#include <QTimer>

#include <functional>

#include <gtest/gtest.h>

// `action` runs while the request for `path` that `request` makes has no response, which follows.
inline void whileWaitingFor(testbed::Service &service, const std::string &path, const std::function<void()> &action,
                            const std::function<void()> &request)
{
    service.addFault(path, {testbed::Fault::Held});
    const size_t before = service.requests(path).size();
    QTimer watch;
    watch.callOnTimeout([&] {
        if (service.requests(path).size() == before)
            return;
        watch.stop();
        action();
        service.release();
    });
    watch.start(5);
    request();
    EXPECT_FALSE(watch.isActive());
}
