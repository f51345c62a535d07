#pragma once

#include <QElapsedTimer>
#include <QWidget>

class QProgressBar;

// The page of the update window that shows the download.
class WgtUpdateProgress : public QWidget
{
    Q_OBJECT

public:
    explicit WgtUpdateProgress(QWidget *parent = nullptr);

signals:
    void signalClose();
    void signalStopDownLoad();

public slots:
    void on_pBtnClose_clicked();
    void slotSetProgress(double nProgress);

    // Closing a mandatory update quits the client.
    void setForceUpdate(bool isForceUpdate) { m_isForced = isForceUpdate; }

protected:
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    QProgressBar *const m_bar;
    bool m_isForced = false;
    QElapsedTimer m_shownFor;
};
