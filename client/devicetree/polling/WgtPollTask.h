#pragma once

#include "core/models/DevSortRole.h"
#include "restmgr/RequestGuard.h"

#include <QModelIndex>
#include <QWidget>

#include <optional>
#include <tuple>

class ModelStore;
class QAbstractButton;
class QCheckBox;
class QJsonArray;
class QLabel;
class QLineEdit;
class QPushButton;
class StoreDelegateBase;

// The editor of a polling task: a name and an ordered list of cameras. One editor serves every opening.
//
// Ticks in the tree edit the data core's checked-device list, which the add buttons copy into the list on the right.
// That list is what gets saved; its own ticks only mark rows for removal.
//
// When the editor is hidden without having been closed, as for the video of an alarm, its next opening for the same
// task goes on with what was entered.
class WgtPollTask : public QWidget
{
    Q_OBJECT

public:
    enum Mode { NewTask = 0, EditTask = 1 };

    explicit WgtPollTask(QWidget *parent = nullptr);

    // Prepares the editor for an opening. If the task cannot be loaded, the editor reports that and closes.
    void initTask(int mode, QString pollId, QString pollName);
    void setTitle(const QString &text);

signals:
    void signalClose();
    void signalModifyPoll(QString pollName);

public slots:
    void slotConfirmBtn();
    void slotPushOrPullBtns(QAbstractButton *pSender);
    void slotSelectAllDevice();
    void slotChangePollCheckBox(QModelIndex index);
    void slotChangeDevListCheckBox(QModelIndex index);
    void slotPollDevSort(QModelIndex index, DEV_SORT_ROLE_E sortType);

protected:
    void hideEvent(QHideEvent *event) override;

private:
    using Entries = std::tuple<QString, QStringList, QStringList>; // the name, the ticked and the listed cameras

    struct Draft
    {
        RequestGuard session;
        QStringList tickedCameras; // the form itself keeps the rest
    };

    void makeForm();
    QWidget *makeTreePane();
    QWidget *makeListPane();

    bool loadTask(const RequestGuard &guard, const QString &pollId, const QString &pollName);
    void showTask(const QString &pollId, const QString &pollName, const QVector<int> &unlistedCameras = {});
    void save(const RequestGuard &guard);
    static bool isOwnName(const QString &name, const QString &pollId, const QString &savedName);
    Entries entries() const;
    QStringList listedCameras() const;
    QJsonArray camerasToSave() const;

    void listCheckedDevices();
    void updateDelButtonState();

    void setBusy(bool isBusy);

    QWidget *m_fields = nullptr;
    QPushButton *m_confirm = nullptr;
    QLabel *m_title = nullptr;
    QLineEdit *m_name = nullptr;
    StoreDelegateBase *m_tree = nullptr;
    ModelStore *m_listModel = nullptr;
    QCheckBox *m_selectAll = nullptr;
    QPushButton *m_pBtnAddDev = nullptr;
    QPushButton *m_pBtnDelDev = nullptr;

    QString m_pollId;               // empty for a new task
    QString m_savedName;            // the name of the stored task, of which a failed save may have left only a part
    QString m_loadedName;           // of the task that was opened; the name field cannot hold every name
    QString m_shownName;            // the same name as the field shows it
    QVector<int> m_unlistedCameras; // the ids of the task's cameras beyond the user's device limit, which it keeps
    RequestSeries m_requests;

    Entries m_loadedEntries;
    std::optional<Draft> m_draft;
    bool m_isClosing = false;
};
