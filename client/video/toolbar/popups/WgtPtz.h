#pragma once

#include "globals/VideoTypes.h"

#include <QTimer>
#include <QWidget>

#include <optional>

// The round pan-and-tilt pad. A click on a sector asks for one step; holding it asks for a move until the release.
class WgtPtz : public QWidget
{
    Q_OBJECT

public:
    explicit WgtPtz(QWidget *parent = nullptr);

    bool getShowFlag() const { return isVisible(); }
    void setShowFlag(bool isShown) { setVisible(isShown); }

signals:
    void signalChangePtz(PTZ_DIRECTION aDirection, bool aPressed, bool isShortClick);

public slots:
    void slotTimeout();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void pointAt(QPoint position);
    void stopMove(PTZ_DIRECTION direction);

    QTimer m_longPressTimer{this};
    PTZ_DIRECTION m_direction = PTZ_NONE;       // under the pointer
    std::optional<PTZ_DIRECTION> m_startedMove; // of a hold that has not been stopped yet
};
