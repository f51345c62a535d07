#pragma once

#include "restmgr/RequestGuard.h"

#include <QHash>
#include <QPixmap>
#include <QPointer>
#include <QThreadPool>

#include <functional>
#include <optional>
#include <vector>

// Loads the pictures of a list's rows in the background, a few at a time: first those in view, wherever the operator
// scrolls meanwhile. Waits while the list is hidden. GUI thread only.
class ListPictures : public QObject
{
public:
    struct Picture
    {
        QString url;           // rows with the same one share a download
        QPointer<QObject> row; // without it nobody needs the picture
        std::function<void(const QPixmap &picture, qint64 fileSize)> show;
    };

    ListPictures(QWidget *list, std::function<bool(const QObject *row)> isInView);
    ~ListPictures() override;

    // In place of the former ones. Those that the former list has loaded, too, are shown at once: after a deletion most
    // rows are the same. What can't be loaded isn't shown.
    void load(const std::vector<Picture> &pictures);

    // Starts no more of them: the list is about to be replaced. What is on its way still arrives, as ending it would
    // end its connection.
    void stop();

protected:
    bool eventFilter(QObject *list, QEvent *event) override;

private:
    struct Loaded
    {
        QPixmap picture;
        qint64 fileSize;
    };

    void startNext();
    std::vector<Picture> takeNext();

    QWidget *const m_list;
    const std::function<bool(const QObject *)> m_isInView;
    std::vector<Picture> m_waiting;
    QHash<QString, Loaded> m_loaded; // for the present list, by URL
    int m_running = 0;
    RequestSeries m_lists;
    std::optional<RequestGuard> m_guard; // of the present list
    QThreadPool m_pool;
};
