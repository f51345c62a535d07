#pragma once

#include <QRunnable>

// Takes one command (Commands.h) from the data core's queue, if there is one, and carries it out on a pool thread.
class CGetDeviceInfo : public QRunnable
{
public:
    void run() override;
};
