/*
 * Collects the test cases as their constructors run. Each one adds its own address to one list,
 * which all() hands out, so the objects must stay where they are.
 */
#include "support/TestCase.h"

namespace tour {

namespace {

std::vector<const TestCase *> &registered()
{
    // Made at the first call, so it exists in whatever order static objects are constructed.
    static std::vector<const TestCase *> testCases;
    return testCases;
}

} // namespace

TestCase::TestCase(const char *name, std::function<QWidget *()> open, std::function<void(User &)> use)
    : name(name), open(std::move(open)), use(std::move(use))
{
    registered().push_back(this);
}

TestCase::TestCase(const char *name, std::function<void(User &)> use, std::function<void()> prepare,
                   std::function<void()> launch)
    : name(name), use(std::move(use)), prepare(std::move(prepare)), launch(std::move(launch))
{
    registered().push_back(this);
}

const std::vector<const TestCase *> &TestCase::all()
{
    return registered();
}

} // namespace tour
