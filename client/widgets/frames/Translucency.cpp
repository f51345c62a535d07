#include "widgets/frames/Translucency.h"

#include <PlatformCompositor/Compositor.h>

#include <QEvent>
#include <QGraphicsDropShadowEffect>
#include <QPainter>
#include <QScreen>
#include <QWidget>

namespace {

// Paints what lies behind a window before the window paints itself.
class Backdrop : public QObject
{
public:
    explicit Backdrop(QWidget *window) : QObject(window), m_window(window) { window->installEventFilter(this); }

    bool eventFilter(QObject *, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::Show:
            m_needed = !compositor::isRunning();
            if (m_needed)
                takeSnapshot();
            break;
        case QEvent::Hide:
            m_needed = false;
            m_snapshot = {};
            break;
        case QEvent::Move:
            if (m_needed)
                m_window->update();
            break;
        case QEvent::Paint:
            paint();
            break;
        default:
            break;
        }
        return false;
    }

private:
    // The window is not on the screen yet.
    void takeSnapshot()
    {
        QWidget *owner = m_window->parentWidget() ? m_window->parentWidget()->window() : nullptr;
        if (owner && owner->isVisible()) {
            m_snapshot = owner->grab();
            m_origin = owner->mapToGlobal({0, 0});
        } else {
            m_snapshot = m_window->screen()->grabWindow(0);
            m_origin = m_window->screen()->geometry().topLeft();
        }
    }

    void paint()
    {
        if (!m_needed)
            return;
        QPainter painter(m_window);
        painter.fillRect(m_window->rect(), m_window->palette().window());
        painter.drawPixmap(m_window->mapFromGlobal(m_origin), m_snapshot);
    }

    QWidget *const m_window;
    bool m_needed = false;
    QPixmap m_snapshot;
    QPoint m_origin; // of the snapshot, in global coordinates
};

} // namespace

void makeTranslucent(QWidget *window)
{
    window->setAttribute(Qt::WA_TranslucentBackground);
    new Backdrop(window);
}

void addFrameShadow(QWidget *content, int blurRadius)
{
    auto *shadow = new QGraphicsDropShadowEffect(content->window());
    shadow->setOffset(0, 0);
    shadow->setColor(Qt::lightGray);
    shadow->setBlurRadius(blurRadius);
    content->setGraphicsEffect(shadow);
}
