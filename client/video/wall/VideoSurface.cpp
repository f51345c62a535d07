#include "VideoSurface.h"

#include <QEvent>

VideoSurface::VideoSurface(QWidget *parent) : QWidget(parent)
{
    // The ancestors must become native too, or the video stays behind when one of them moves.
    setAttribute(Qt::WA_NativeWindow);
    setAttribute(Qt::WA_PaintOnScreen);
    setAttribute(Qt::WA_NoSystemBackground);
    setMinimumSize(16, 16); // the players fail at size 0
    hide();
}

bool VideoSurface::event(QEvent *event)
{
    if (event->type() == QEvent::WinIdChange && internalWinId())
        emit signalWindowIdChange();
    // A style sheet would otherwise try to paint a background.
    return event->type() == QEvent::Paint || QWidget::event(event);
}
