#pragma once

#include <QFontMetrics>
#include <QPixmap>
#include <QString>

// Images as Base64 of their QDataStream form. Unreadable input gives a null image.
QPixmap PixmapFromBase64(const QString &base64);
QString ImageFileToBase64(const QString &filePath);

// The string with line breaks, so that each line fits into so many pixels or is a single character.
QString WrapTextToWidth(const QFontMetrics &metrics, const QString &text, int maxWidth);
