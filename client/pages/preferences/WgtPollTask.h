#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: the editor of a polling task.
class WgtPollTask : public UnavailablePanel
{
    Q_OBJECT

public:
    using UnavailablePanel::UnavailablePanel;

    enum Mode { NewTask = 0, EditTask = 1 };
    void initTask(int /*mode*/, const QString &, const QString &) {}
    void setTitle(const QString &) {}
};
