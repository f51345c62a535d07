/*
 * Names each picture after the current stop, its subject and the language, so startPictures() has
 * to run before savePicture().
 */
#include "guide/Pictures.h"

#include "guide/Gui.h"

#include <QDir>
#include <QRegularExpression>

namespace tour {

namespace {

QString nameOfStop, nameOfLanguage;

QDir pictureFolder()
{
    return QDir(qEnvironmentVariable("TOUR_PICTURES", PICTURE_FOLDER));
}

QString fileName(const QString &what)
{
    return QString("%1-%2-%3.png").arg(nameOfStop, what, nameOfLanguage);
}

} // namespace

void startPictures(const QString &stop, const QString &language)
{
    nameOfStop = stop;
    nameOfLanguage = language;
    // The star matches any subject, as in "ZoneEditor-*-English.png", so pictures in the other
    // language stay.
    QDir folder = pictureFolder();
    for (const QString &file : folder.entryList({fileName("*")}))
        folder.remove(file);
}

QString savePicture(const QImage &picture, const QString &what)
{
    const QDir folder = pictureFolder();
    folder.mkpath(".");
    // Each run of other characters becomes one hyphen: "1: a zone" gives "1-a-zone".
    const QString file = folder.filePath(fileName(QString(what).replace(QRegularExpression("[^A-Za-z0-9]+"), "-")));
    if (!picture.save(file))
        throw Surprise(qPrintable("The picture " + file + " cannot be written."));
    return file;
}

} // namespace tour
