#include <Gorrin/libGorrin.h>

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QElapsedTimer>
#include <QThread>

namespace Gorrin {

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

} // namespace Gorrin
