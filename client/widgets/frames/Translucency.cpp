#include "widgets/frames/Translucency.h"

#include <PlatformCompositor/ChildWindow.h>
#include <PlatformCompositor/Compositor.h>

#include <QApplication>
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

const QColor outline("#C5CFDA");

// Paints what lies behind a window before the window paints itself. That may change, like the video behind a menu, so
// menus, pop-ups and windows with a shadow also lose their transparent margin. An outline takes the shadow's place.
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
            m_needed = !m_window->testAttribute(Qt::WA_DontShowOnScreen) &&
                       (!m_window->testAttribute(Qt::WA_TranslucentBackground) || !compositor::isRunning());
            if (QGraphicsEffect *shadow = m_window->graphicsEffect())
                shadow->setEnabled(!m_needed); // it would shift what a trimmed window shows
            if (m_needed) {
                takeSnapshot();
                trimLater();
            }
            break;
        case QEvent::Resize:
            trimLater();
            takeRestOfOwners();
            break;
        case QEvent::Hide:
            m_needed = false;
            m_snapshots.clear();
            break;
        case QEvent::Move:
            takeRestOfOwners();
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
        const QRect area = m_window->geometry();
        m_snapshots = snapshotsOfOwners(area);
        m_coveredArea = m_snapshots.empty() ? QRect() : area;
        if (m_snapshots.empty()) {
            takePartOfScreen();
            return;
        }
        QRegion video;
        for (QWidget *owner = ownerOf(m_window); owner; owner = ownerOf(owner))
            video += compositor::ChildWindow::areasWithin(owner);
        // An alarm may be closed while the window is open.
        for (const QWidget *other : QApplication::topLevelWidgets()) {
            if (other != m_window && other->isVisible() && other->windowFlags().testFlag(Qt::WindowStaysOnTopHint))
                video -= other->geometry();
        }
        video &= area & m_window->screen()->geometry();
        for (const QRect &part : video)
            m_snapshots.push_back(snapshotOfScreen(part));
    }

    void takePartOfScreen()
    {
        // A page that has just been opened is not on the screen yet.
        for (QWidget *other : QApplication::topLevelWidgets()) {
            if (other != m_window && other->isVisible())
                QCoreApplication::sendPostedEvents(other, QEvent::UpdateRequest);
        }
        // The whole screen would take longer than all the rest of showing a window.
        const QRect area = m_window->geometry();
        QRegion visible = area & m_window->screen()->geometry(); // the server refuses anything outside
        if (m_border > 0)
            visible -= area.adjusted(m_border, m_border, -m_border, -m_border);
        for (const QRect &part : visible)
            m_snapshots.push_back(snapshotOfScreen(part));
        m_isPartial = true;
    }

    // Only when it is needed: most windows stay where they appear.
    void takeRestOfOwners()
    {
        const QRect everything = m_window->screen()->virtualGeometry();
        if (!m_needed || m_hasOutline || m_coveredArea.isEmpty() || m_coveredArea.contains(m_window->geometry()) ||
            m_coveredArea == everything) // taking it may send this event again, to a window outside
            return;
        m_coveredArea = everything;
        std::vector<Snapshot> owners = snapshotsOfOwners(m_coveredArea);
        m_snapshots.insert(m_snapshots.begin(), owners.begin(), owners.end());
    }

    static QWidget *ownerOf(const QWidget *window)
    {
        return window->parentWidget() ? window->parentWidget()->window() : nullptr;
    }

    // A dialog may reach beyond the dialog that owns it.
    std::vector<Snapshot> snapshotsOfOwners(const QRect &area) const
    {
        std::vector<Snapshot> snapshots;
        for (QWidget *owner = ownerOf(m_window); owner; owner = ownerOf(owner)) {
            const QPoint origin = owner->mapToGlobal({0, 0});
            const QRect part = area.translated(-origin) & owner->rect();
            if (owner->isVisible() && !part.isEmpty())
                snapshots.insert(snapshots.begin(), {origin + part.topLeft(), owner->grab(part)});
        }
        return snapshots;
    }

    // The window may be moved over the rest of the screen.
    void takeSurroundings()
    {
        if (m_needed && !m_hasOutline)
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
        if (m_needed && (type == Qt::Popup || type == Qt::Tool || m_border > 0))
            QMetaObject::invokeMethod(
                this, [this] { trim(); }, Qt::QueuedConnection);
    }

    void trim()
    {
        if (!m_needed)
            return;
        // A window that darkens what lies behind it has no margin.
        const bool hasMargin = qAlpha(ownPixels({1, 1}).pixel(0, 0)) == 0;
        m_hasOutline = hasMargin && m_border > 0;
        if (!hasMargin)
            return m_window->clearMask();

        const QRegion content(QBitmap::fromImage(ownPixels(m_window->size()).createAlphaMask()));
        QRegion shape = content;
        if (m_hasOutline) {
            for (const QPoint &step : {QPoint(-1, 0), QPoint(1, 0), QPoint(0, -1), QPoint(0, 1)})
                shape += content.translated(step);
        }
        m_window->setMask(shape);
        m_window->update();
    }

    // What the window itself paints, from its top left corner.
    QImage ownPixels(const QSize &size)
    {
        QImage image(size, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        m_isTrimming = true;
        m_window->render(&image, {}, QRect({}, size), QWidget::DrawChildren | QWidget::IgnoreMask);
        m_isTrimming = false;
        return image;
    }

    void paint()
    {
        if (!m_needed || m_isTrimming)
            return;
        QPainter painter(m_window);
        if (m_hasOutline)
            return painter.fillRect(m_window->rect(), outline);
        painter.fillRect(m_window->rect(), m_window->palette().window());
        for (const Snapshot &snapshot : m_snapshots)
            painter.drawPixmap(m_window->mapFromGlobal(snapshot.origin), snapshot.pixels);
    }

    QWidget *const m_window;
    const int m_border;
    bool m_needed = false;
    bool m_isTrimming = false;
    bool m_hasOutline = false;
    bool m_isPartial = false;          // the snapshots show only what lies directly behind the window
    QRect m_coveredArea;               // that the snapshots of the owners show, in global coordinates
    std::vector<Snapshot> m_snapshots; // later ones cover earlier ones
};

} // namespace

void makeTranslucent(QWidget *window, int border)
{
    // Without a compositor the server draws windows with an alpha channel into a buffer first, and then copies that.
    window->setAttribute(compositor::isRunning() ? Qt::WA_TranslucentBackground : Qt::WA_NoSystemBackground);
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
