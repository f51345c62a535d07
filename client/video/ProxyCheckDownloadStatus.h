#pragma once

#include <QObject>

// Protects the saving of a recording from a memory card, which ends when the operator leaves playback. Downloads from
// the cloud go on. GUI thread only.
class ProxyCheckDownloadStatus : public QObject
{
    Q_OBJECT

public:
    static bool isSaving();

    // True when playback may be left. Asks the operator while a recording is being saved.
    static bool checkDownloadStatus();
};
