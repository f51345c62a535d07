#pragma once

#include <QPixmap>
#include <QRect>

#include <functional>

class QAbstractItemView;
class QMimeData;
class QModelIndex;

// What a video window accepts as a dropped device. The caller owns the result.
QMimeData *makeDeviceDragData(const QString &deviceId, const QString &deviceName);

// A device as the operator drags it to a video window.
struct DraggedDevice
{
    QString id; // empty where there is no device
    QString name;
    QPixmap image;
};

// Finds the device at a point of the row. Both are in viewport coordinates.
using DeviceFinder = std::function<DraggedDevice(const QModelIndex &index, const QRect &row, QPoint point)>;

// Lets the operator drag devices out of the view. A drag belongs to the place where the left button went down, wherever
// the mouse moves from there.
void enableDeviceDrag(QAbstractItemView *view, DeviceFinder findDevice);

// The row as the view shows it, without its indentation.
QPixmap grabRow(const QAbstractItemView *view, const QRect &row, int level);

// A card as it follows the cursor.
QPixmap shrinkForDrag(const QPixmap &card);
