#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// Cycles the cameras of a polling task through the video wall.
class VideoPollManager : public QObject, public Base::CSingleton<VideoPollManager>
{
    Q_OBJECT

public:
    // PLACEHOLDER: only what the core calls.
    bool isPolling() const { return false; }
    void stopPoll() {}
};
