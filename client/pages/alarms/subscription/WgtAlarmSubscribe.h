#pragma once

#include "restmgr/RequestGuard.h"

#include <QJsonArray>
#include <QTimer>
#include <QWidget>

#include <vector>

class QLabel;
class QPushButton;
class QRadioButton;
class QScrollArea;
class QVBoxLayout;

// Edits which alarm types of one camera pop up on this computer. The content of a WgtModalBase.
class WgtAlarmSubscribe : public QWidget
{
    Q_OBJECT

public:
    explicit WgtAlarmSubscribe(QWidget *parent = nullptr);

    // Loads the subscription, in nested event loops, and shows the page. It stays hidden when the load was cancelled,
    // and has no rows when it failed.
    void loadAlarmSubscribe(const QString &deviceId, const QString &cameraId, const QString &branchId);

signals:
    void signalFinishEditAlarmSubscribe(QString strMsg); // saved; the text is empty
    void signalClose();

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    struct Row
    {
        QString key;
        QWidget *widget;
        QRadioButton *on;
        bool isLocked; // the organisation always receives this type, so it is not part of the subscription
    };

    QLayout *createHeader();
    QWidget *createTable();
    QLayout *createButtons();
    QLayout *createHint();

    void load(const RequestGuard &guard);
    void buildAlarmTypeRows(const QJsonArray &types, const QJsonArray &subscribed, const QStringList &supported);
    void addRow(const QString &key, bool isOn, bool isLocked);
    void fitTable();
    void clearAlarmTypeRows();

    void onSaveAlarmSubscirbe();
    void setSaving(bool isSaving);
    QString chosenKeys() const;

    QScrollArea *const m_scrollArea;
    QLabel *const m_loadError;
    QPushButton *const m_save;
    QVBoxLayout *m_pLayoutAlarm = nullptr;
    std::vector<Row> m_rows;

    QString m_strDeviceId;
    QString m_strCameraId;
    QString m_strBranchId;
    bool m_bOwnOrg = false;
    bool m_bHasSubscribe = false;
    bool m_bLoaded = false; // from the start of a load
    bool m_bSaving = false;
    RequestSeries m_requests;
    QTimer m_closeDelay;
};
