#pragma once

#include <QWidget>

// A native window into which a player draws. Qt never paints it.
class VideoSurface : public QWidget
{
    Q_OBJECT

public:
    explicit VideoSurface(QWidget *parent);

    QPaintEngine *paintEngine() const override { return nullptr; }

signals:
    void signalWindowIdChange();

protected:
    bool event(QEvent *event) override;
};
