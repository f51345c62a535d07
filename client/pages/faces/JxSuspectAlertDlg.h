#pragma once

#include <QDialog>
#include <QMap>
#include <QVector>

#include <memory>

class JxSuspectAlertModel;

// PLACEHOLDER: shows pushed alarms one after another.
class JxSuspectAlertDlg : public QDialog
{
    Q_OBJECT

public:
    using QDialog::QDialog;

    bool hasAlerts() const { return false; }
    void keepAlertsOnHide() {}

public slots:
    void slot_SetAlarmInfo(QMap<QString, QString> /*mpParams*/, int /*nType*/) {}
    void slot_appendAlerts(QVector<std::shared_ptr<JxSuspectAlertModel>>) {}
    void slotClose() { hide(); }

signals:
    void signalRunJS(QString script);
};
