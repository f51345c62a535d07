#pragma once

#include <QJsonObject>
#include <QThreadPool>
#include <QWidget>

#include <atomic>

class QStackedWidget;
class RequestGuard;
class WgtCheckUpdate;
class WgtUpdateDetail;
class WgtUpdateProgress;

// The content of the update window: it asks the service for a newer version and shows the outcome. One serves one
// check. Before the sign-in it only acts on a mandatory update, which it downloads at once.
class WgtUpdateManager : public QWidget
{
    Q_OBJECT

public:
    explicit WgtUpdateManager(QWidget *parent = nullptr);
    ~WgtUpdateManager() override { m_isClosing = true; }

    // The sign-in window reports this, so that a check which ends meanwhile leaves the new session alone.
    static void setSigningIn(bool isSigningIn) { s_isSigningIn = isSigningIn; }

    // Returns at once.
    void startCheck();

    void showCurrentPage();
    void showProgressPage();
    void setProgress(double percent);
    WgtUpdateDetail *getUpdateDetail() const { return m_detailPage; }

signals:
    void signalClose();
    void signalUpdateCheckFinish();
    void signalShowUpdateWnd();

private:
    void checkUpdate(const RequestGuard &guard);
    void takeReply(const QJsonObject &reply);
    void onCheckFinished();

    static inline bool s_isSigningIn = false;

    QStackedWidget *const m_pages;
    WgtUpdateProgress *const m_progressPage;
    WgtCheckUpdate *const m_noUpdatePage;
    WgtUpdateDetail *const m_detailPage;
    bool m_isUpdateOffered = false;
    std::atomic<bool> m_isClosing{false};
    QThreadPool m_pool; // its destructor waits for a running check, which then ends soon
};

// Whether the last update check found a newer version. GUI thread only.
inline bool g_bUpdateAvailable = false;
