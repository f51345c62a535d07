#pragma once

#include <QWidget>

class QLabel;
class QProgressBar;

// The second page of the update reminder: the download's progress and result.
class WgtUpdateProgressLowerRight : public QWidget
{
    Q_OBJECT

public:
    explicit WgtUpdateProgressLowerRight(QWidget *parent = nullptr);

signals:
    void signalReDownload();
    void signalClose();

public slots:
    void onBtnReDownloadClicked() { emit signalReDownload(); }
    void onBtnCancelClicked() { emit signalClose(); }

    // Takes an InstallerDownload::Status; -1 keeps the current look.
    void onUpdateProgressBar(int nRet);
    void onUpdateProgressValue(double val);

private:
    enum Look { Downloading, Downloaded, Failed };

    QString tipText(int status) const;

    QProgressBar *const m_bar;
    QLabel *const m_icon;
    QLabel *const m_tip;
    QWidget *const m_buttons;
    Look m_look = Downloading;
};
