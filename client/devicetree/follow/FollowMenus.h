#pragma once

#include "devicetree/menus/PanelMenu.h"

class QAbstractItemModel;

// The context menu of a followed camera, with the one entry that unfollows it; the content of a WgtPopup.
class WgtFollowMune : public QWidget
{
    Q_OBJECT

public:
    explicit WgtFollowMune(QWidget *parent = nullptr);

    // A camera of a ModelFollow.
    void SetIndex(const QModelIndex &index, const QAbstractItemModel *model);

private slots:
    void on_pBtn_FollowDevice_clicked();

private:
    QString m_deviceId;
};

// The context menu of a group of followed cameras, which shows them all on the wall.
class PopupFollowFeature : public PanelMenu
{
    Q_OBJECT

public:
    enum Entry { AddGroup, PlayGroup, ManageDevices };

    explicit PopupFollowFeature(QWidget *parent = nullptr);

    // A group of a ModelFollow.
    void setModelIndex(const QModelIndex &index);

public slots:
    void slotPlayGroup();

private:
    QVector<QString> m_deviceIds;
};
