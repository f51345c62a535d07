/*
 * Turns mouse, wheel and drag events on a video window into signals for the wall and into zoom
 * calls on the adapter. A left press stores m_pressPosition, and later moves use it either to pan
 * a zoomed picture or to start a swap drag. A drop only emits a signal, so the swap or the preview
 * itself is left to whoever is connected. Windows outside the grid ignore most mouse events, which
 * lets Qt offer them to the parent.
 */
#include "WgtVideoItem.h"

#include "globals/SharedObjects.h"
#include "records/DeviceFactoryType.h"
#include "video/adapters/VideoCtrlAdapter.h"

#include <QApplication>
#include <QDrag>
#include <QMimeData>
#include <QMouseEvent>

#include <cmath>

namespace {

constexpr float maxZoom = 8;
// Four notches up from 1 give about 2.44; ten would give about 9.3 and are held at maxZoom.
constexpr float zoomPerNotch = 1.25f;

// Drags carry properties rather than data, so no other program can make one up.
constexpr char windowProperty[] = "_video_window_";

// All three must be there, since dropEvent() passes the id and the name on.
bool isDevice(const QMimeData &drag)
{
    return drag.property("_drag_source_type_").isValid() && drag.property("_device_id_").isValid() &&
           drag.property("_device_name_").isValid();
}

} // namespace

void WgtVideoItem::choose()
{
    if (isInGrid())
        emit signalClicked(m_windowIndex);
}

void WgtVideoItem::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        m_pressPosition = event->pos();
    if (isInGrid())
        choose();
    else if (m_zoom == 1)
        event->ignore(); // a stand-alone window may be dragged by its picture
}

void WgtVideoItem::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_pressPosition || !(event->buttons() & Qt::LeftButton))
        return event->ignore();
    if (m_zoom > 1) {
        // The adapter gets points relative to the picture's surface, not to this widget.
        const QPoint origin = surfaceRect().topLeft();
        m_adapter->dragPicture(*m_pressPosition - origin, event->pos() - origin, m_videoMode);
        // Each call covers only the step since the last move, so the start point has to follow the
        // mouse.
        m_pressPosition = event->pos();
    } else if (!isInGrid()) {
        event->ignore();
    } else if (!m_state.deviceId.isEmpty() &&
               (event->pos() - *m_pressPosition).manhattanLength() >= QApplication::startDragDistance()) {
        // Outside zooming, the stored position stays where the button went down, so a slight shake
        // during a click stays below the drag distance.
        startSwapDrag();
    }
}

void WgtVideoItem::mouseReleaseEvent(QMouseEvent *event)
{
    m_pressPosition.reset();
    if (!isInGrid())
        event->ignore();
    else if (event->button() == Qt::RightButton)
        emit signalShowVideoFeature(m_windowIndex);
}

void WgtVideoItem::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (isInGrid() && event->button() == Qt::LeftButton)
        emit signalDoubleClicked(m_windowIndex);
    else
        event->ignore();
}

void WgtVideoItem::wheelEvent(QWheelEvent *event)
{
    if (!m_hasPicture || !isLive())
        return event->ignore();
    // A common wheel reports 120 per notch; finer devices report less and get a fraction of the
    // step.
    const float zoom = m_zoom * std::pow(zoomPerNotch, event->angleDelta().y() / 120.0f);
    // Snaps to exactly 1, because the other handlers compare m_zoom with 1 and repeated float
    // steps may miss it slightly.
    m_zoom = zoom < 1.01f ? 1 : std::min(zoom, maxZoom);
    m_adapter->zoomPicture(m_zoom, event->position().toPoint() - surfaceRect().topLeft(), m_videoMode);
}

void WgtVideoItem::resizeEvent(QResizeEvent *)
{
    endSecondFamilyZoom();
    placeChildren();
}

// That family's player shows the whole picture again when its window or its frames change their size.
void WgtVideoItem::endSecondFamilyZoom()
{
    // m_zoom is reset within the call, so that it and the player's zoom change together.
    if (m_zoom > 1 && !isOwnFamily(m_state.deviceFamily))
        m_adapter->zoomPicture(m_zoom = 1, {}, m_videoMode);
}

void WgtVideoItem::startSwapDrag()
{
    // The drag swallows the button's release, so mouseReleaseEvent() can't be relied on to clear
    // this.
    m_pressPosition.reset();
    auto *data = new QMimeData;
    data->setProperty(windowProperty, m_windowIndex);
    auto *drag = new QDrag(this);
    drag->setMimeData(data);
    if (const auto &picture = g_sharedPictures.dragged) {
        drag->setPixmap(*picture);
        drag->setHotSpot(picture->rect().center());
    }
    drag->exec(Qt::MoveAction);
}

void WgtVideoItem::dragEnterEvent(QDragEnterEvent *event)
{
    const QVariant source = event->mimeData()->property(windowProperty);
    // A window refuses its own drag, so it doesn't offer a swap with itself.
    if (isInGrid() && (source.isValid() ? source.toInt() != m_windowIndex : isDevice(*event->mimeData()))) {
        event->acceptProposedAction();
        setHighlighted(true);
    }
}

void WgtVideoItem::dragLeaveEvent(QDragLeaveEvent *)
{
    setHighlighted(false);
}

void WgtVideoItem::dropEvent(QDropEvent *event)
{
    setHighlighted(false);
    const QMimeData &drag = *event->mimeData();
    if (const QVariant source = drag.property(windowProperty); source.isValid())
        emit signalSwap(source.toInt(), m_windowIndex);
    else if (isDevice(drag))
        emit signalStartPreview(drag.property("_device_id_").toString(), drag.property("_device_name_").toString(),
                                m_windowIndex);
    event->acceptProposedAction();
}
