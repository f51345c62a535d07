#pragma once

#include <QWidget>

class QLabel;

// The page of the update window that describes the new version. It starts the download and acts on its result.
class WgtUpdateDetail : public QWidget
{
    Q_OBJECT

public:
    explicit WgtUpdateDetail(QWidget *parent = nullptr);

    void setUpdateDescription(const QString &description);
    void setLatestVersion(const QString &version);
    void setAppUrl(const QString &url) { m_appUrl = url; }
    void setCurrentVersion(const char *version);

    static QString networkErrorText();

    // For whoever leaves a mandatory update.
    static void quitClient();

signals:
    void signalClose();
    void signalUpdateProgress(double dlProgress);
    void signalStopUpdate();
    void signalDownLoadResult(long mcRet);

public slots:
    void on_pBtnUpdate_clicked() { slotForceUpdate(false); }
    void on_pBtnCancel_clicked();
    void on_pBtnClose_clicked() { closeUpdate(); }
    void slotStopDownLoad();

    // Starts the download. An update that was once started as mandatory stays so.
    void slotForceUpdate(bool nret);

private:
    void downloadInstaller();
    void onDownloadResult(long status);
    void offerInstallation();
    void closeUpdate();

    QLabel *const m_currentVersion;
    QLabel *const m_latestVersion;
    QLabel *const m_description;
    QString m_appUrl;
    bool m_isForced = false;
    bool m_followsDownload = false;
};
