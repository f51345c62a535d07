/*
 * Turns a press and a move on a view's viewport into a drag of the device under the press. The
 * event filter notes the row and the point in it when the left button goes down; a move with the
 * button held asks the finder for the device there and runs the drag to its end. The device
 * travels as properties of the mime data, not as formats.
 */
#include "DeviceDrag.h"

#include "core/models/TreeNodes.h"
#include "devicetree/rows/RowPainter.h"
#include "devicetree/rows/RowViews.h"

#include <QAbstractItemView>
#include <QDrag>
#include <QMimeData>
#include <QToolTip>

namespace {

// Filters the events of a view's viewport.
class DeviceDragger : public QObject
{
public:
    DeviceDragger(QAbstractItemView *view, DeviceFinder findDevice)
        : QObject(view), m_view(view), m_findDevice(std::move(findDevice))
    {
        view->viewport()->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (const auto *press = mouseEvent(event, QEvent::MouseButtonPress, Qt::LeftButton)) {
            m_pressed = m_view->indexAt(press->pos());
            // Relative to the row, so that the point stays on the same spot of it if the view
            // scrolls before the drag starts.
            m_pointInRow = press->pos() - m_view->visualRect(m_pressed).topLeft();
        } else if (const auto *move = mouseEvent(event, QEvent::MouseMove)) {
            return m_pressed.isValid() && move->buttons().testFlag(Qt::LeftButton) && drag();
        }
        return false;
    }

private:
    // Returns after the drop, which may have changed any model.
    bool drag()
    {
        const QRect row = m_view->visualRect(m_pressed);
        const DraggedDevice device = m_findDevice(m_pressed, row, row.topLeft() + m_pointInRow);
        // Forgotten before the drag, whose exec() runs an event loop: later moves start no second
        // drag, and a place without a device is not looked up again until the next press.
        m_pressed = QModelIndex();
        if (device.id.isEmpty())
            return false;
        QToolTip::hideText();
        auto *drag = new QDrag(m_view);
        drag->setMimeData(makeDeviceDragData(device.id, device.name));
        drag->setPixmap(device.image);
        drag->exec(Qt::MoveAction);
        return true;
    }

    QAbstractItemView *const m_view;
    const DeviceFinder m_findDevice;
    QPersistentModelIndex m_pressed; // the row where the left button went down
    QPoint m_pointInRow;
};

} // namespace

QMimeData *makeDeviceDragData(const QString &deviceId, const QString &deviceName)
{
    auto *data = new QMimeData;
    data->setProperty("_drag_source_type_", int(NODE_CAMERA));
    data->setProperty("_device_id_", deviceId);
    data->setProperty("_device_name_", deviceName);
    return data;
}

void enableDeviceDrag(QAbstractItemView *view, DeviceFinder findDevice)
{
    new DeviceDragger(view, std::move(findDevice));
}

QPixmap grabRow(const QAbstractItemView *view, const QRect &row, int level)
{
    // At level 2 this cuts 24 units off the left.
    return view->viewport()->grab(row.adjusted(level * RowPainter::indentPerLevel, 0, 0, 0));
}

QPixmap shrinkForDrag(const QPixmap &card)
{
    return card.isNull() ? card : card.scaledToWidth(80, Qt::SmoothTransformation);
}
