#pragma once

#include "video/toolbar/notices/SavedFileNotice.h"

#include <QDeadlineTimer>
#include <QLabel>

// The card that shows a snapshot or the thumbnail of a recording that has just been saved. It is a window of its own,
// which its owner places.
class WgtAlreadySave : public QLabel, public SavedFileNotice
{
    Q_OBJECT

public:
    explicit WgtAlreadySave(QWidget *parent = nullptr);

    // The file may appear up to a second after the card is shown.
    void setThumbnailPath(QString path) { m_thumbnailPath = std::move(path); }
    void showWithTimer();

protected:
    void paintEvent(QPaintEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void loadThumbnail();

    QString m_thumbnailPath;
    QPixmap m_thumbnail;
    QTimer m_loadTimer;
    QDeadlineTimer m_loadDeadline;
};
