#pragma once

#include <PlatformPush/Export.h>

#include <QObject>

// The push client: delivers alarms and other messages pushed by the service. The relay program receives with it; the
// client re-emits the relayed messages through its signals.
class PLATFORMPUSH_API QvGrpc : public QObject
{
    Q_OBJECT
};
