#pragma once

#include <QFrame>
#include <QTimer>

// Tells the user that recordings have been handed to the download page, and leads there or to their folder.
class WgtVideoDownloadStatus : public QFrame
{
    Q_OBJECT

public:
    explicit WgtVideoDownloadStatus(QWidget *parent = nullptr);

    // Gives it its standard look and size.
    void setStatusUi();

    // The folder for recordings unless another is set.
    void setFolder(const QString &folder) { m_folder = folder; }

    // Shows it for 5 seconds, and longer while the pointer is over it.
    void Show();

protected:
    void enterEvent(QEvent *) override { m_closeTimer.stop(); }
    void leaveEvent(QEvent *) override { m_closeTimer.start(); }

private:
    void openFolder();

    QString m_folder;
    QTimer m_closeTimer;
};
