#pragma once

#include <QWidget>

class QLabel;

// The page of the update window that says that there is no newer version, or that the check has failed.
class WgtCheckUpdate : public QWidget
{
    Q_OBJECT

public:
    explicit WgtCheckUpdate(QWidget *parent = nullptr);

    void setCurrentVersion(const char *version);
    void setStatus(const QString &text);

signals:
    void signalClose();

public slots:
    void on_pBtnClose_clicked() { emit signalClose(); }
    void on_pBtnSure_clicked() { emit signalClose(); }

private:
    QLabel *const m_status;
    QLabel *const m_version;
};
