/*
 * Passes set-up and writing down a tree of boxes and brings the first error back up, skipping the
 * siblings that are left.
 */
#include "CBox.h"

#include "DebugOutput.h"

#include <algorithm>

namespace mp4 {

int CBox::InitBoxData(uint32_t, uint32_t)
{
    return 0;
}

int CContainerBox::InitBoxData(uint32_t handler, uint32_t entryType)
{
    for (const auto &child : m_children) {
        if (const int result = child->InitBoxData(handler, entryType))
            return result;
    }
    return 0;
}

int CContainerBox::PackBoxData(BoxWriter &out)
{
    int result = 0;
    // box hands nothing back, so the result leaves through the captured variable. The size is
    // filled in even after a failure.
    out.box(m_type, [&] { result = PackChildren(out); });
    return result;
}

int CContainerBox::PackChildren(BoxWriter &out)
{
    for (const auto &child : m_children) {
        if (const int result = child->PackBoxData(out)) {
            debugOutput("PackBoxData failed: type:%x, res=%d\n", child->type(), result);
            return result;
        }
    }
    return 0;
}

CBox *CContainerBox::FindChild(const CBox *after, uint32_t type) const
{
    auto from = m_children.begin();
    if (after) {
        // If `after` is not a child, the search starts at the end and gives null. Passing the last
        // box found steps through all of one type.
        from = std::find_if(from, m_children.end(), [&](const auto &child) { return child.get() == after; });
        if (from != m_children.end())
            ++from;
    }
    const auto found = std::find_if(from, m_children.end(), [&](const auto &child) { return child->type() == type; });
    return found == m_children.end() ? nullptr : found->get();
}

} // namespace mp4
