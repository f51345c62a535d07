#include "VideoSurface.h"

VideoSurface::VideoSurface(QWidget *parent, QWidget *host) : QWidget(parent), m_host(host), m_window(host)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setMinimumSize(16, 16); // the players fail at size 0
    hide();
}

void VideoSurface::place(const QRect &geometry, const QRegion &covers)
{
    setGeometry(geometry);
    m_covers = covers;
    arrange();
}

void VideoSurface::arrange()
{
    const QPoint offset = parentWidget()->mapTo(m_host, {});
    m_window->place(geometry().translated(offset), m_covers.translated(offset));
}

void VideoSurface::showEvent(QShowEvent *)
{
    // The host gets another native window when it moves into a top-level window of another kind.
    if (!m_window->isValid()) {
        m_window.emplace(m_host);
        arrange();
        emit signalPlayWindowChange();
    }
    m_window->setVisible(true);
}
