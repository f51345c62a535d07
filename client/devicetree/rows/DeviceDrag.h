#pragma once

#include <QPixmap>

class QMimeData;
class QStyleOptionViewItem;

// What a video window accepts as a dropped device. The caller owns the result.
QMimeData *makeDeviceDragData(const QString &deviceId, const QString &deviceName);

// Returns after the drop, which may have changed any model: take no node or card across this call.
void dragDevice(QObject *source, QString deviceId, QString deviceName, const QPixmap &image);

// What the view shows in `area` of its viewport.
QPixmap grabFromView(const QStyleOptionViewItem &option, const QRect &area);

// The row without its indentation.
QPixmap grabRow(const QStyleOptionViewItem &option, int level);

// A card as it follows the cursor.
QPixmap shrinkForDrag(const QPixmap &card);
