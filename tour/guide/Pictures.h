#pragma once

#include <QImage>
#include <QString>

// The pictures that the running test leaves in build/tour/, such as "ZoneEditor-1-a-zone-is-drawn-English.png".
namespace tour {

void removeOldPictures();

// Returns the file's name.
QString savePicture(const QImage &picture, const QString &what);

} // namespace tour
