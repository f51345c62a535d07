#pragma once

#include "records/RecordDownInfo.h"

#include <QAbstractTableModel>
#include <QHash>
#include <QStringList>
#include <QVector>

#include <functional>
#include <initializer_list>
#include <memory>

class CommandQueue;

// The download tasks of the signed-in user, in two lists of which one is shown. The downloading list is in the order
// in which tasks run: the running one, then those that wait, then paused and failed ones. The completed list has the
// newest first. GUI thread only.
class QtTableModel : public QAbstractTableModel
{
    Q_OBJECT

public:
    enum Page { DownloadingPage = 0, CompletedPage = 1 };
    enum Role {
        PercentRole = Qt::UserRole,
        StoppedRole, // setting it pauses or starts the task
        EndRole,     // setting it calls the controller's TaskEnd
        FinishedRole
    };
    enum Move { DownloadFirst = 0, PutBack = 1 };

    explicit QtTableModel(QObject *parent = nullptr);

    // Of a row that is shown.
    const RecordDownInfo &task(int row) const { return shown().at(row); }
    bool isAnyChecked(int page) const;
    bool isDownloading() const;

    // Unless a task runs, starts the first waiting one whose recording has been uploaded.
    void startFirstTask();

    // Those that are paused or have failed.
    void startStopped(const QStringList &taskNames);

    // Pauses the tasks that run or wait for their turn. Returns whether there were any.
    bool pauseStarted();

    // Removes a completed task, but no files.
    void forget(const QString &taskName, const QString &deviceId);

    // Empties all lists and ends a search.
    void reset();

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : shown().size(); }
    int columnCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : m_headers.size(); }
    QVariant data(const QModelIndex &index, int role) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

public slots:
    void setDataType(int nType);
    int dataType() const { return m_dataType; }
    void setHorizontalHeader(QStringList headers);
    void setDatas(QVector<RecordDownInfo> datas);
    void AddData(RecordDownInfo data);
    void clear();
    void slotUpdate();
    void slotPriorDefer(int index, int opt = DownloadFirst);

    // These act on the checked tasks.
    void StartAll();
    void StopAll();
    void CleanAll(); // asks first

    void Search(QString search);
    void slotItemDel(QString taskName, QString deviceId); // asks first
    void slotProgress(QString taskName, int percent, int speed);
    void slotCompleted(QString taskName, QStringList fileName);
    void slotError(QString taskName);
    void slotTranscoding(QString taskName, int percent);
    void slotItemSelect(int index);

    // Whether a search hides some of the tasks that the page would list.
    bool isSearching() const { return m_dataType == CompletedPage && !m_completeBackup.isEmpty(); }

    const QVector<RecordDownInfo> &CompleteDataVector() const { return m_completeDatas; }
    const QVector<RecordDownInfo> &DowningDataVector() const { return m_downingDatas; }

signals:
    void signalTaskDel(QString taskName, QString deviceId);
    void signalDirDel(QString dir);
    void signalSelect(int nType); // the checked tasks may have changed

private:
    using Tasks = QVector<RecordDownInfo>;
    using Predicate = std::function<bool(const RecordDownInfo &)>;

    const Tasks &shown() const { return m_dataType == DownloadingPage ? m_downingDatas : m_completeDatas; }
    Tasks &shown() { return m_dataType == DownloadingPage ? m_downingDatas : m_completeDatas; }

    void changeRows(const std::function<void()> &change);
    void announceValues();
    void insertBehind(std::initializer_list<int> statuses, const Tasks &tasks);
    void insertCompleted(const RecordDownInfo &task);
    void setStopped(int row, bool stopped);
    void defer(const QString &taskName);
    void start(const Predicate &isWanted);
    bool pause(const Predicate &isWanted);
    bool confirmDeletion();
    void askAndDelete(const Predicate &isWanted);
    void deleteTasks(const Predicate &isWanted);

    int m_dataType = DownloadingPage;
    QStringList m_headers;
    Tasks m_downingDatas;
    Tasks m_completeDatas;                     // filtered during a search
    Tasks m_completeBackup;                    // the full list during a search, otherwise empty
    QHash<QString, QStringList> m_resultFiles; // by task name
    const std::shared_ptr<CommandQueue> m_queue;
};
