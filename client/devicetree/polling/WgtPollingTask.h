#pragma once

#include "devicetree/menus/MenuRequests.h"
#include "restmgr/RequestGuard.h"
#include "widgets/frames/WgtPopup.h"

#include <QJsonArray>
#include <QModelIndex>

class FmNoItems;
class ModelPollingTask;
class PopupPollingFeature;
class QTreeView;
class WaitingRows;

// The page of the organisation's polling tasks, which cycle cameras through the video wall.
class WgtPollingTask : public QWidget
{
    Q_OBJECT

public:
    explicit WgtPollingTask(QWidget *parent = nullptr);

    // Shows what others have changed since the list was loaded. An unchanged list stays, with the tasks that are open.
    void refresh();

signals:
    void signalDeviceNodeDoubleCllick(QString deviceId, QString deviceName);

public slots:
    void slotShowFeature(QModelIndex aIndex, QPoint point);
    void slotAddPoll();
    void slotGetPoll(QModelIndex aIndex);
    void slotResetPollModel();
    void slotDelPollSetting(QString strId, void *pObj);
    void slotGetPollSetting(QJsonArray resultList, void *pObj);
    void slotGetPollSettingInfo(QString strId, QStringList devIdList, void *pObj);
    void slotUpdateDeviceStatus();

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    QWidget *makeNotice();
    void connectSignals();

    QModelIndex menuTask() const; // invalid when a refresh has removed it
    MenuRequest menuTaskRequest(const RequestGuard &guard);
    void showMenuTask(const RequestGuard &guard);
    void reportMissingCameras();

    QTreeView *const m_tree;
    ModelPollingTask *const m_model;
    WaitingRows *const m_waiting; // for the list, and the tasks whose cameras are being loaded
    WgtPopup<PopupPollingFeature> *const m_menu;
    FmNoItems *const m_placeholder;
    QJsonArray m_tasks; // as the service has sent them
    RequestSeries m_menuRequests;
    QString m_menuTaskId;
};
