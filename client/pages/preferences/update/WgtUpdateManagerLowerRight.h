#pragma once

#include <QWidget>

class QStackedWidget;
class WgtUpdateProgressLowerRight;

// The reminder in the main window's lower right corner: it offers an update, shows its download and starts it.
class WgtUpdateManagerLowerRight : public QWidget
{
    Q_OBJECT

public:
    WgtUpdateManagerLowerRight(const QString &currentVersion, const QString &latestVersion, const QString &appUrl,
                               QWidget *parent);

    // Whether the user has chosen today to be reminded next time.
    static bool isPostponed();
    static void postpone();

signals:
    void signalIsDownloading();
    void signalDownloadFinished();

public slots:
    void onSwitchToProgressPage();
    void onDownloadSuccess();

private:
    QStackedWidget *const m_pages;
    WgtUpdateProgressLowerRight *const m_progressPage;
};
