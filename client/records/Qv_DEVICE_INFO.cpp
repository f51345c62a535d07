#include "records/Qv_DEVICE_INFO.h"

namespace {

constexpr int cloud = 1;
constexpr int memoryCard = 2;

} // namespace

bool Qv_DEVICE_INFO::IsCloudSource() const
{
    if (apMode)
        return false;
    if ((deviceTag[0] != '\0' && access.cloudSource) || nationalStandard)
        return true;
    if (detail.sourceMode == cloud || detail.sourceMode == memoryCard)
        return detail.sourceMode == cloud;
    return access.cloudSource != 0;
}
