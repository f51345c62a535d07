#pragma once

#include <QWidget>

class QLabel;

// The first page of the update reminder. It starts the download, or joins the one that runs, and relays its signals.
class WgtUpdateDetailLowerRight : public QWidget
{
    Q_OBJECT

public:
    explicit WgtUpdateDetailLowerRight(QWidget *parent = nullptr);

    void setVersionInfo(const QString &currentVersion, const QString &latestVersion, const QString &appUrl);

signals:
    void signalSwitchToProgressPage();
    void signalUpdateProgress(double dlProgress);
    void signalDownloadResult(int status);
    void signalIsDownloading();
    void signalDownloadFinished();
    void signalDownloadSuccess();
    void signalClose();

public slots:
    void onBtnNextTimeRemindClicked();
    void onBtnUpdateNowClicked();
    void onBtnCloseClicked() { emit signalClose(); }

private:
    void downloadInstaller();
    void onDownloadFinished(int status);

    QLabel *const m_text;
    QString m_appUrl;
    bool m_followsDownload = false;
};
