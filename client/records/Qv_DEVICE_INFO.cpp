#include "records/Qv_DEVICE_INFO.h"

bool Qv_DEVICE_INFO::IsCloudSource() const
{
    if (apMode)
        return false;
    if ((sessionTag[0] != '\0' && abilities.cloudSource) || nationalStandard)
        return true;
    if (detail.timelineType == VIEW_TIMELINE_UNKNOWN)
        return abilities.cloudSource;
    return detail.timelineType == VIEW_TIMELINE_CLOUD;
}
