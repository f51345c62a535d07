#pragma once

#include <QImage>
#include <QString>

// The screenshots of one test in build/tour/, such as "ZoneEditor-1-a-zone-is-drawn-English.png".
namespace tour {

// Removes those that an earlier run has left.
void startScreenshots(const QString &test, const QString &language);

// Returns the file's name.
QString saveScreenshot(const QImage &image, const QString &what);

} // namespace tour
