#pragma once

#include <PlatformPush/Export.h>

#include <QObject>

// The push client: tells of alarms and other messages that the service sends by itself. The relay program listens with
// it; the client passes on through its signals what the relay has heard.
class PLATFORMPUSH_API QvGrpc : public QObject
{
    Q_OBJECT
};
