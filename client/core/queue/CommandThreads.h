#pragma once

#include "core/queue/ReportQueue.h"

#include <QThreadPool>

// The threads that carry out the commands of the data core's queue. What the user does is reported to the video
// platform, and what is played or downloaded to the organisation service too: such a command only goes on to a report
// queue. Look-ups of cameras go on to threads of their own, so that the wall is stored while no service responds.
class CommandThreads
{
public:
    CommandThreads();

    void start();       // takes one command from the queue and carries it out
    void waitForDone(); // except for reports and look-ups
    void stop();        // drops what waits, and waits for the rest

    ReportQueue platformReports;
    ReportQueue organisationReports;
    QThreadPool cameraLookUps;

private:
    QThreadPool m_pool;
};
