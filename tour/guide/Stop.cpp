/*
 * Each stop lists its own address when constructed, so it must outlive the list's use.
 */
#include "guide/Stop.h"

namespace tour {

namespace {

std::vector<const Stop *> &registered()
{
    // Made at the first call, so static stops in other files can register in whatever order they
    // are initialised.
    static std::vector<const Stop *> stops;
    return stops;
}

} // namespace

Stop::Stop(const char *name, std::function<QWidget *()> open, std::function<void(Person &)> use)
    : name(name), open(std::move(open)), use(std::move(use))
{
    registered().push_back(this);
}

Stop::Stop(const char *name, std::function<void(Person &)> use, std::function<void()> prepare,
           std::function<void()> launch)
    : name(name), use(std::move(use)), prepare(std::move(prepare)), launch(std::move(launch))
{
    registered().push_back(this);
}

const std::vector<const Stop *> &Stop::all()
{
    return registered();
}

} // namespace tour
