#pragma once

#include "video/layouts/ScreenLayout.h"

#include <QWidget>

class WgtVideoItem;

// The 64 live windows, arranged by the current layout. A double-click shows one of them alone; the others play on.
class VideoGrid : public QWidget
{
    Q_OBJECT

public:
    explicit VideoGrid(QWidget *parent);

signals:
    void signalShowVideoFeature(int index);

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *) override { arrange(); }

private:
    void applyLayout();
    void markCurrent();
    void toggleAlone(int index);
    void arrange();
    void place(int index);

    std::vector<WgtVideoItem *> m_items;
    ScreenLayout m_layout;
    std::optional<int> m_shownAlone;
};
