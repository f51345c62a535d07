#include <Gorrin/libGorrin.h>

#include <PlatformOs/Desktop.h>
#include <PlatformOs/Processes.h>
#include <Tervain/Logger.h>

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDesktopServices>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QThread>
#include <QUrl>

namespace Gorrin {

void libGorrin::killProcess(const QString &imageName)
{
    Log::info("Gorrin::libGorrin::killProcess", "{}", imageName.toStdString());
    os::killProcesses(imageName.toStdString());
}

void libGorrin::qWait(int milliseconds, int sleepMilliseconds)
{
    QElapsedTimer timer;
    timer.start();
    do {
        QCoreApplication::processEvents(QEventLoop::AllEvents, milliseconds);
        QThread::msleep(qMax(0, sleepMilliseconds));
    } while (timer.elapsed() < milliseconds);
}

QString libGorrin::MD5(QString text)
{
    return QString::fromLatin1(QCryptographicHash::hash(text.toLatin1(), QCryptographicHash::Md5).toHex());
}

void openFilePath(const QString &path)
{
    const QFileInfo file(path);
    if (file.isDir())
        QDesktopServices::openUrl(QUrl::fromLocalFile(path));
    else if (file.isFile())
        os::showInFileManager(path.toStdString());
}

} // namespace Gorrin
