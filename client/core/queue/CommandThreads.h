#pragma once

#include "core/queue/ReportQueue.h"

#include <QThreadPool>

// The threads that carry out the commands of the data core's queue. Usage reports are passed on to a queue for each
// service that gets them: the video platform, and for plays and downloads the organisation service too. Camera look-ups
// have their own threads, so that the state of the wall is stored even while no service responds.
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
