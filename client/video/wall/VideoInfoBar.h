#pragma once

#include <QWidget>

#include <optional>

// A line of information at the top or bottom of a video window. It is opaque, since the picture below is a native
// window with which nothing can be blended.
class VideoInfoBar : public QWidget
{
    Q_OBJECT

public:
    struct Content
    {
        QString text;
        QString quality;
        std::optional<int> recordSeconds;
        bool isSounding = false;
    };

    explicit VideoInfoBar(QWidget *parent);

    void setContent(const Content &content);
    const Content &content() const { return m_content; }

    // What the bar needs at its height when it only shows that the video is being recorded.
    int recordingWidth() const;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    bool isSmall() const { return height() < 24; }
    int gap() const { return isSmall() ? 5 : 10; }

    Content m_content;
};
