/*
 * Offers the cloud and the memory card; a newly checked source is signalled before the pop-up
 * closes.
 */
#include "WgtSelectTimeLine.h"

WgtSelectTimeLine::WgtSelectTimeLine(QWidget *parent)
    : ChoiceList(parent, "WgtSelectTimeLine", {VIEW_TIMELINE_CLOUD, VIEW_TIMELINE_SD_CARD},
                 &GlobalObj::GetTimelineTypeName)
{
    connect(m_group, &QButtonGroup::idToggled, this, [this](int type, bool isChecked) {
        // The button that loses the check toggles too.
        if (!isChecked)
            return;
        emit signalTimeLineTypeChanged(VIEW_TIMELINE_TYPE_E(type));
        closePopup();
    });
}
