#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: offers an update in the main window's lower right corner.
class WgtUpdateManagerLowerRight : public UnavailableWindow
{
    Q_OBJECT

public:
    WgtUpdateManagerLowerRight(const QString & /*currentVersion*/, const QString & /*latestVersion*/,
                               const QString & /*appUrl*/, QWidget *parent)
        : UnavailableWindow(parent)
    {
    }

signals:
    void signalIsDownloading();
    void signalDownloadFinished();
};
