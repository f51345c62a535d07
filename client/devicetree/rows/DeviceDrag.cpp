#include "DeviceDrag.h"

#include "core/models/TreeNodes.h"
#include "devicetree/rows/RowPainter.h"

#include <QAbstractItemView>
#include <QDrag>
#include <QMimeData>

QMimeData *makeDeviceDragData(const QString &deviceId, const QString &deviceName)
{
    auto *data = new QMimeData;
    data->setProperty("_drag_source_type_", int(NODE_CAMERA));
    data->setProperty("_device_id_", deviceId);
    data->setProperty("_device_name_", deviceName);
    return data;
}

void dragDevice(QObject *source, QString deviceId, QString deviceName, const QPixmap &image)
{
    auto *drag = new QDrag(source);
    drag->setMimeData(makeDeviceDragData(deviceId, deviceName));
    drag->setPixmap(image);
    drag->exec(Qt::MoveAction);
}

QPixmap grabFromView(const QStyleOptionViewItem &option, const QRect &area)
{
    const auto *view = qobject_cast<const QAbstractItemView *>(option.widget);
    return view ? view->viewport()->grab(area) : QPixmap();
}

QPixmap grabRow(const QStyleOptionViewItem &option, int level)
{
    return grabFromView(option, option.rect.adjusted(level * RowPainter::indentPerLevel, 0, 0, 0));
}

QPixmap shrinkForDrag(const QPixmap &card)
{
    return card.isNull() ? card : card.scaledToWidth(80, Qt::SmoothTransformation);
}
