#include "widgets/frames/Translucency.h"

#include <PlatformCompositor/Compositor.h>

#include <QBitmap>
#include <QEvent>
#include <QGraphicsDropShadowEffect>
#include <QPainter>
#include <QScreen>
#include <QWidget>

namespace {

// Paints what lies behind a window before the window paints itself. Menus and pop-ups lie above moving video, so they
// also lose their transparent margin.
class Backdrop : public QObject
{
public:
    explicit Backdrop(QWidget *window) : QObject(window), m_window(window) { window->installEventFilter(this); }

    bool eventFilter(QObject *, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::Show:
            m_needed = !compositor::isRunning();
            if (QGraphicsEffect *shadow = m_window->graphicsEffect())
                shadow->setEnabled(!m_needed); // it would shift what a trimmed window shows
            if (m_needed) {
                takeSnapshot();
                trimLater();
            }
            break;
        case QEvent::Resize:
            trimLater();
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

    // Not before the layout of the new size.
    void trimLater()
    {
        const Qt::WindowType type = m_window->windowType();
        if (m_needed && (type == Qt::Popup || type == Qt::Tool))
            QMetaObject::invokeMethod(
                this, [this] { trim(); }, Qt::QueuedConnection);
    }

    void trim()
    {
        if (!m_needed)
            return;
        QImage image(m_window->size(), QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        m_isTrimming = true;
        m_window->render(&image, {}, {}, QWidget::DrawChildren | QWidget::IgnoreMask);
        m_isTrimming = false;

        // A window that darkens what lies behind it has no margin.
        if (qAlpha(image.pixel(0, 0)) == 0)
            m_window->setMask(QBitmap::fromImage(image.createAlphaMask()));
        else
            m_window->clearMask();
    }

    void paint()
    {
        if (!m_needed || m_isTrimming)
            return;
        QPainter painter(m_window);
        painter.fillRect(m_window->rect(), m_window->palette().window());
        painter.drawPixmap(m_window->mapFromGlobal(m_origin), m_snapshot);
    }

    QWidget *const m_window;
    bool m_needed = false;
    bool m_isTrimming = false;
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
