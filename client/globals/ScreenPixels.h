#pragma once

#include <QGuiApplication>
#include <QPixmap>

// For images on high-resolution screens, where Qt's units are larger than pixels.

// The size that an image takes up when it is drawn.
inline QSize sizeInUnits(const QPixmap &image)
{
    return image.size() / image.devicePixelRatio();
}

// Scales an image to a size in Qt's units, and makes use of all pixels there.
template <typename Image>
Image scaledForScreen(const Image &image, const QSize &size, Qt::AspectRatioMode mode = Qt::IgnoreAspectRatio)
{
    const qreal ratio = qGuiApp->devicePixelRatio();
    Image scaled = image.scaled(size * ratio, mode, Qt::SmoothTransformation);
    scaled.setDevicePixelRatio(ratio);
    return scaled;
}
