#pragma once

#include "support/User.h"

#include <functional>
#include <vector>

namespace tour {

// A test case of the tour: a window, and what a user does with it. Each is a static object in a file of its own:
//
//     static const tour::TestCase zoneEditor("ZoneEditor", [] { return new WgtCustomDraw; }, drawZones);
class TestCase
{
public:
    // `open` makes the window, which is then shown, and deleted at the end. It runs on the GUI thread; `use` doesn't.
    TestCase(const char *name, std::function<QWidget *()> open, std::function<void(User &)> use);

    // One in the whole client (see WholeClient.h), in a process of its own. `prepare` runs before the client starts,
    // and `launch` before the process has threads.
    TestCase(const char *name, std::function<void(User &)> use, std::function<void()> prepare = {},
             std::function<void()> launch = {});

    bool needsClient() const { return !open; }

    static const std::vector<const TestCase *> &all();

    const char *const name;
    const std::function<QWidget *()> open;
    const std::function<void(User &)> use;
    const std::function<void()> prepare;
    const std::function<void()> launch;
};

} // namespace tour
