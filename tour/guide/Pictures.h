#pragma once

#include <QImage>
#include <QString>

// The screenshots of one visit in build/tour/, such as "ZoneEditor-1-a-zone-is-drawn-English.png".
namespace tour {

// Removes those that an earlier visit has left.
void startPictures(const QString &stop, const QString &language);

// Returns the file's name.
QString savePicture(const QImage &picture, const QString &what);

} // namespace tour
