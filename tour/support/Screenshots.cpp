/*
 * Names, clears and writes the screenshots of the test that is running. startScreenshots() must
 * come first, since it sets the test and language that both the clean-up and saveScreenshot() put
 * into the file names.
 */
#include "support/Screenshots.h"

#include "support/Gui.h"

#include <QDir>
#include <QRegularExpression>

namespace tour {

namespace {

QString nameOfTest, nameOfLanguage;

QDir screenshotFolder()
{
    return QDir(qEnvironmentVariable("TOUR_SCREENSHOTS", SCREENSHOT_FOLDER));
}

QString fileName(const QString &what)
{
    return QString("%1-%2-%3.png").arg(nameOfTest, what, nameOfLanguage);
}

} // namespace

void startScreenshots(const QString &test, const QString &language)
{
    nameOfTest = test;
    nameOfLanguage = language;
    QDir folder = screenshotFolder();
    // The asterisk makes the name a pattern, so files of the same test in other languages stay.
    for (const QString &file : folder.entryList({fileName("*")}))
        folder.remove(file);
}

QString saveScreenshot(const QImage &image, const QString &what)
{
    const QDir folder = screenshotFolder();
    folder.mkpath(".");
    const QString file = folder.filePath(fileName(QString(what).replace(QRegularExpression("[^A-Za-z0-9]+"), "-")));
    if (!image.save(file))
        throw TestError(qPrintable("The screenshot " + file + " cannot be written."));
    return file;
}

} // namespace tour
