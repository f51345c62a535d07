#pragma once

#include "pages/recordings/downloads/StoredTasks.h"
#include "restmgr/RequestGuard.h"

#include <QWidget>

#include <memory>

class CommandQueue;
class DeviceInfo;
class DownloadCredentials;
class LoadingSign;
class QtHeaderView;
class QtTableDelegate;
class QtTableModel;
struct DownloadForm;

// The download page. It cuts requested cloud recordings into tasks of at most 30 minutes, runs them one at a time,
// keeps them in the local database and restores them after the next sign-in. It owns the tasks' controllers.
class WgtRecordDown : public QWidget
{
    Q_OBJECT

public:
    explicit WgtRecordDown(QWidget *parent = nullptr);
    ~WgtRecordDown() override;

    // Restores the stored tasks in the background; signalFinishInit follows. Once per sign-in.
    void TaskInit();
    void showDowningPage();
    bool isDownloading() const;

    // At sign-out: stops the running download and forgets all tasks.
    void resetTasks();

public slots:
    void slotOpen(QString filePath);
    void slotSelect(int nType);
    void updateSize(int nType);
    void on_pushButton_downing_clicked();
    void on_pushButton_complete_clicked();
    void on_pushButton_pause_clicked();
    void on_pushButton_start_clicked();
    void on_pushButton_del_clicked();
    void on_pushButton_search_clicked();
    void slot_return_pressed() { on_pushButton_search_clicked(); }
    void slotAppClose();

    // Times are in milliseconds since the epoch. An empty path means the folder for recordings.
    void onCreateDownloadTask(QString deviceId, qulonglong startTime, qulonglong endTime, QString savePath);
    void DownFourHourMp4(TaskInfo taskinfo); // creates the task of one piece
    void slotRecordPrepare(int nStatus);
    void slotErrorTaskCreate(RecordDownInfo downinfo, bool nret);
    void slotTaskDel(QString taskName, QString deviceId);
    void slotTaskDir(QString dir);
    void slotDirDel(QString dir);
    QString getToken(QString deviceId, QString shareId);
    QString getCloudDid(QString branchId, QString deviceId);

signals:
    void signalFinishInit();

protected:
    void timerEvent(QTimerEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void initTable();
    void initConnect();
    void showPage(int page);
    void startTaskTimer();
    bool hasTask(const QString &taskName) const;
    void releaseController(const QString &taskName);

    // For a request whose tasks may be listed already: starts those that are stopped. Returns whether all of them are
    // listed, and the completed ones in the folder that is requested now.
    bool repeatTasks(const QStringList &taskNames, const QString &folder);

    // Handles events while it asks the service. False when the task could not start. It must not be listed then, as it
    // would block a second request.
    bool addCredentials(TaskInfo &task, const DeviceInfo &device);
    void createController(const TaskInfo &task, int family, int status);
    void restore(bool isRepeated);
    void addRestoredTasks();

    const std::unique_ptr<DownloadForm> ui;
    QtTableModel *m_model = nullptr;
    QtTableDelegate *m_delegate = nullptr;
    QtHeaderView *m_header = nullptr;
    int m_timerId = -1;
    bool m_isDeleting = false;

    QStringList m_dirList;   // the folders of the requests
    QStringList m_taskNames; // created or restored since the sign-in
    std::shared_ptr<DownloadCredentials> m_credentials;
    const std::shared_ptr<CommandQueue> m_queue;
    RequestSeries m_restores;
    std::unique_ptr<LoadingSign> m_restoring;
    StoredTasks m_restored;    // until they are listed
    bool m_lacksTasks = false; // the next visit of the page tries to restore them again
};
