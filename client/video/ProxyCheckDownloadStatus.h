#pragma once

#include <QObject>

// Protects a running download of a recording, which ends when the operator leaves playback. GUI thread only.
class ProxyCheckDownloadStatus : public QObject
{
    Q_OBJECT

public:
    // True when playback may be left. Asks the operator while a download runs.
    static bool checkDownloadStatus();
};
