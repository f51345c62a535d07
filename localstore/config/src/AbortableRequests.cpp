#include <Brannock/AbortableRequests.h>

#include <utility>

namespace {

thread_local const std::function<bool()> *current = nullptr;

} // namespace

AbortableRequests::AbortableRequests(std::function<bool()> isUnwanted) : m_isUnwanted(std::move(isUnwanted))
{
    current = &m_isUnwanted;
}

AbortableRequests::~AbortableRequests()
{
    current = nullptr;
}

bool AbortableRequests::exist()
{
    return current != nullptr;
}

bool AbortableRequests::areUnwanted()
{
    return current && (*current)();
}
