#pragma once

#include <Testbed/Service.h>

#include <QTimer>

#include <functional>

#include <gtest/gtest.h>

// `action` runs while the service takes its time over the request for `path` that `request` makes.
inline void whileWaitingFor(testbed::Service &service, const std::string &path, const std::function<void()> &action,
                            const std::function<void()> &request)
{
    service.addFault(path, {testbed::Fault::Slow, 500});
    const size_t before = service.requests(path).size();
    QTimer watch;
    watch.callOnTimeout([&] {
        if (service.requests(path).size() == before)
            return;
        watch.stop();
        action();
    });
    watch.start(5);
    request();
    EXPECT_FALSE(watch.isActive());
}
