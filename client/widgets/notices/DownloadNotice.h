#pragma once

#include <QFrame>
#include <QTimer>

// A line at the lower edge of a page, which says that a file is being saved and lets the operator cancel that. The page
// stays usable. Several notices lie above each other.
class DownloadNotice : public QFrame
{
    Q_OBJECT

public:
    // Appears when the download takes longer than a moment.
    DownloadNotice(const QString &fileName, QWidget *page);

    // Deletes the notice. The user's sign-out does so, too.
    void finish();

signals:
    void signalCancelled();

protected:
    bool eventFilter(QObject *page, QEvent *event) override;

private:
    QTimer m_appearance;
};
