#pragma once

#include <QFutureWatcher>
#include <QObject>

#include <atomic>

// The client's one download of an installer. It belongs to the application, so windows may come and go while it runs;
// they only follow its signals. Used on the GUI thread; the transfer and the signature check run on the global pool.
class InstallerDownload : public QObject
{
    Q_OBJECT

public:
    // Below 1000 these are libcurl's result codes, of which others occur too.
    enum Status {
        Downloaded = 0,
        NotWritten = 23,
        Stopped = 42,
        ReceiveFailed = 56,
        TooLarge = 63,
        NotVerified = 1000,
        NotStarted = 1001
    };

    static InstallerDownload *Instance();
    ~InstallerDownload() override;

    // In the user's private data folder.
    static QString installerPath();

    // False without a valid certificate of the publisher: every installer would be refused, so none is offered.
    static bool canInstall();

    // Does nothing while a download runs.
    void start(const QString &url);
    void stop() { m_isStopRequested = true; }
    bool isRunning() const { return m_isRunning; }

    // Checks the signature and version once more and runs the installer, at most once for each download. Returns
    // whether it has been started; a file that could not be is deleted.
    bool startInstaller();

signals:
    void started();
    void progressed(double percent); // never, if the server does not announce the size
    void finished(int status);       // unless it is Downloaded, no file is left
    void quitRequested();            // a mandatory update was declined, or its installer runs: the client must end

private:
    explicit InstallerDownload(QObject *parent);

    int download(const QString &url, const QString &path);
    static void onInstallerDownloadProgress(void *receiver, double total, double received);

    QFutureWatcher<int> m_task;
    QString m_path;
    bool m_isRunning = false;
    bool m_isInstallerStarted = false;
    std::atomic<bool> m_isStopRequested{false};
    int m_reportedPercent = -1; // this and the next are the downloading thread's
    bool m_isTooLarge = false;
};
