#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: the download centre.
class WgtRecordDown : public UnavailablePage
{
    Q_OBJECT

public:
    using UnavailablePage::UnavailablePage;

    void resetTasks() {}
    void TaskInit() {}
    void showDowningPage() {}

signals:
    void signalFinishInit();
};
