#pragma once

#include "guide/Person.h"

#include <functional>
#include <vector>

namespace tour {

// A stop of the tour: a window, and what a person does with it. Each is a static object in a file of its own:
//
//     static const tour::Stop zoneEditor("ZoneEditor", [] { return new WgtCustomDraw; }, drawZones);
class Stop
{
public:
    // `open` makes the window, which is then shown, and deleted at the end. It runs on the GUI thread; `use` doesn't.
    Stop(const char *name, std::function<QWidget *()> open, std::function<void(Person &)> use);

    // A stop in the whole client (see WholeClient.h), in a process of its own. `prepare` runs before the client starts,
    // and `launch` before the process has threads.
    Stop(const char *name, std::function<void(Person &)> use, std::function<void()> prepare = {},
         std::function<void()> launch = {});

    bool needsClient() const { return !open; }

    static const std::vector<const Stop *> &all();

    const char *const name;
    const std::function<QWidget *()> open;
    const std::function<void(Person &)> use;
    const std::function<void()> prepare;
    const std::function<void()> launch;
};

} // namespace tour
