#pragma once

#include <QFontMetrics>
#include <QPixmap>
#include <QString>

// Pictures as text: the form that QDataStream gives them, in Base64. What can't be read gives a null picture.
QPixmap PixmapFromBase64(const QString &base64);
QString ImageFileToBase64(const QString &filePath);

// The text with line breaks, so that each line fits into so many pixels or is a single character.
QString WrapTextToWidth(const QFontMetrics &metrics, const QString &text, int maxWidth);
