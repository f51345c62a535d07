#pragma once

#include "video/toolbar/popups/ChoiceList.h"

// Chooses where recordings come from: the cloud or the memory card. A choice closes the pop-up.
class WgtSelectTimeLine : public ChoiceList
{
    Q_OBJECT

public:
    explicit WgtSelectTimeLine(QWidget *parent = nullptr);

    void setTimeLineType(int type) { checkSilently(type); }

signals:
    void signalTimeLineTypeChanged(VIEW_TIMELINE_TYPE_E type);
};
