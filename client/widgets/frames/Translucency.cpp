#include "widgets/frames/Translucency.h"

#include <PlatformCompositor/Compositor.h>

#include <QEvent>
#include <QGraphicsDropShadowEffect>
#include <QPainter>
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
            if (owner() && owner()->isVisible() && !compositor::isRunning())
                m_snapshot = owner()->grab();
            break;
        case QEvent::Hide:
            m_snapshot = {};
            break;
        case QEvent::Move:
            if (!m_snapshot.isNull())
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
    QWidget *owner() const { return m_window->parentWidget() ? m_window->parentWidget()->window() : nullptr; }

    void paint()
    {
        if (m_snapshot.isNull() || !owner())
            return;
        QPainter painter(m_window);
        painter.fillRect(m_window->rect(), m_window->palette().window());
        painter.drawPixmap(m_window->mapFromGlobal(owner()->mapToGlobal({0, 0})), m_snapshot);
    }

    QWidget *const m_window;
    QPixmap m_snapshot;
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
