#pragma once

#include <QDialog>
#include <QJsonObject>

// PLACEHOLDER: announces a device alarm in a corner of the screen.
class CPopMsgTipsDlg : public QDialog
{
    Q_OBJECT

public:
    using QDialog::QDialog;

public slots:
    void slotSetAlarmInfos(QJsonObject /*alarm*/) {}

signals:
    void signalExpand();
};
