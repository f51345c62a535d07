#pragma once

#include <QListView>

// A list view that shows an image and a text while it has no rows.
class EmptyList : public QListView
{
    Q_OBJECT

public:
    using QListView::QListView;

    // The list counts as empty with up to `threshold` rows.
    void setEmptyInfo(QString text, const QPixmap &picture, int threshold = 0);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QString m_text;
    QPixmap m_picture;
    int m_threshold = 0;
};
