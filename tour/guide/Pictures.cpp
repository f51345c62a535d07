#include "guide/Pictures.h"

#include "guide/Gui.h"

#include <QDir>
#include <QRegularExpression>

#include <gtest/gtest.h>

namespace tour {

namespace {

QString fileName(const QString &what)
{
    const testing::TestInfo &visit = *testing::UnitTest::GetInstance()->current_test_info();
    return QString("%1-%2-%3.png").arg(visit.test_suite_name(), what, visit.name());
}

} // namespace

void removeOldPictures()
{
    QDir folder(PICTURE_FOLDER);
    for (const QString &file : folder.entryList({fileName("*")}))
        folder.remove(file);
}

QString savePicture(const QImage &picture, const QString &what)
{
    const QDir folder(PICTURE_FOLDER);
    folder.mkpath(".");
    const QString file = folder.filePath(fileName(QString(what).replace(QRegularExpression("[^A-Za-z0-9]+"), "-")));
    if (!picture.save(file))
        throw Surprise(qPrintable("The picture " + file + " cannot be written."));
    return file;
}

} // namespace tour
