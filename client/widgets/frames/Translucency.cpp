#include "widgets/frames/Translucency.h"

#include <PlatformCompositor/ChildWindow.h>
#include <PlatformCompositor/Compositor.h>

#include <QBitmap>
#include <QEvent>
#include <QGraphicsDropShadowEffect>
#include <QPainter>
#include <QScreen>
#include <QTimer>
#include <QWidget>

#include <utility>
#include <vector>

namespace {

// Paints what lies behind a window before the window paints itself. Menus and pop-ups lie above moving video, so they
// also lose their transparent margin.
class Backdrop : public QObject
{
public:
    Backdrop(QWidget *window, int border) : QObject(window), m_window(window), m_border(border)
    {
        window->installEventFilter(this);
    }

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
            m_snapshots.clear();
            break;
        case QEvent::Move:
            if (m_needed)
                m_window->update();
            break;
        case QEvent::Paint:
            paint();
            if (!m_isTrimming && std::exchange(m_isPartial, false))
                QTimer::singleShot(0, this, &Backdrop::takeSurroundings);
            break;
        default:
            break;
        }
        return false;
    }

private:
    struct Snapshot
    {
        QPoint origin; // in global coordinates
        QPixmap pixels;
    };

    // The window is not on the screen yet.
    void takeSnapshot()
    {
        QWidget *owner = m_window->parentWidget() ? m_window->parentWidget()->window() : nullptr;
        if (owner && owner->isVisible()) {
            m_snapshots = {{owner->mapToGlobal({0, 0}), owner->grab()}};
            const QRegion video = compositor::ChildWindow::areasWithin(owner);
            for (const QRect &part : video & m_window->geometry() & m_window->screen()->geometry())
                m_snapshots.push_back(snapshotOfScreen(part));
            return;
        }
        // The whole screen would take longer than all the rest of showing a window.
        const QRect area = m_window->geometry();
        QRegion visible = area & m_window->screen()->geometry(); // the server refuses anything outside
        if (m_border > 0)
            visible -= area.adjusted(m_border, m_border, -m_border, -m_border);
        m_snapshots.clear();
        for (const QRect &part : visible)
            m_snapshots.push_back(snapshotOfScreen(part));
        m_isPartial = true;
    }

    // The window may be moved over the rest of the screen.
    void takeSurroundings()
    {
        if (m_needed)
            m_snapshots.insert(m_snapshots.begin(), snapshotOfScreen(m_window->screen()->geometry()));
    }

    Snapshot snapshotOfScreen(const QRect &area) const
    {
        QScreen *screen = m_window->screen();
        const QRect onScreen = area.translated(-screen->geometry().topLeft());
        return {area.topLeft(), screen->grabWindow(0, onScreen.x(), onScreen.y(), area.width(), area.height())};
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
        for (const Snapshot &snapshot : m_snapshots)
            painter.drawPixmap(m_window->mapFromGlobal(snapshot.origin), snapshot.pixels);
    }

    QWidget *const m_window;
    const int m_border;
    bool m_needed = false;
    bool m_isTrimming = false;
    bool m_isPartial = false;          // the snapshots show only what lies directly behind the window
    std::vector<Snapshot> m_snapshots; // later ones cover earlier ones
};

} // namespace

void makeTranslucent(QWidget *window, int border)
{
    window->setAttribute(Qt::WA_TranslucentBackground);
    new Backdrop(window, border);
}

void addFrameShadow(QWidget *content, int blurRadius)
{
    auto *shadow = new QGraphicsDropShadowEffect(content->window());
    shadow->setOffset(0, 0);
    shadow->setColor(Qt::lightGray);
    shadow->setBlurRadius(blurRadius);
    content->setGraphicsEffect(shadow);
}
