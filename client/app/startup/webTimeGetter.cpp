/*
 * Sends one packet to the configured time server over UDP and takes the time from the end of the
 * reply. The calling thread blocks meanwhile, first for the name lookup and then for the reply,
 * each with its own limit. A failure at any step ends in -1.
 */
#include "app/startup/webTimeGetter.h"

#include <Deployment/Deployment.h>

#include <QDateTime>
#include <QEventLoop>
#include <QNetworkDatagram>
#include <QNetworkProxy>
#include <QTimer>
#include <QUdpSocket>
#include <QtEndian>

namespace {

constexpr int timeoutMs = 5000;
constexpr qint64 secondsFrom1900To1970 = 2208988800;
constexpr int packetSize = 48;
constexpr int timestampSize = 8; // the transmit timestamp ends a packet

QByteArray request()
{
    // Version 3, client mode; poll interval 4; precision -6; root delay and dispersion of one second.
    const QByteArray head = QByteArray::fromHex("1b 00 04 fa 00010000 00010000");
    char timestamp[timestampSize] = {};
    // The cast keeps the low 32 bits, so the value wraps just as the protocol's counter does. The
    // last four bytes, the fraction, stay zero.
    qToBigEndian(quint32(QDateTime::currentSecsSinceEpoch() + secondsFrom1900To1970), timestamp);
    return head.leftJustified(packetSize - timestampSize, '\0') + QByteArray(timestamp, timestampSize);
}

qint64 transmitTimeOf(const QByteArray &response)
{
    if (response.size() < timestampSize)
        return -1;
    const qint64 seconds = qFromBigEndian<quint32>(response.constData() + response.size() - timestampSize);
    if (seconds == 0)
        return -1;
    // The counter wraps in February 2036.
    return seconds + (seconds < 0x80000000 ? qint64(1) << 32 : 0) - secondsFrom1900To1970;
}

// QAbstractSocket::waitForConnected() would look the name up without any time limit.
bool waitUntilConnected(QUdpSocket &socket)
{
    // A numeric address needs no lookup. Its signals have then already been emitted, and the loop
    // would run until the timer ends it.
    if (socket.state() == QAbstractSocket::HostLookupState) {
        QEventLoop loop;
        QObject::connect(&socket, &QUdpSocket::connected, &loop, &QEventLoop::quit);
        QObject::connect(&socket, &QUdpSocket::errorOccurred, &loop, &QEventLoop::quit);
        QTimer::singleShot(timeoutMs, &loop, &QEventLoop::quit);
        loop.exec();
    }
    return socket.state() == QAbstractSocket::ConnectedState;
}

} // namespace

qint64 webTimeGetter::getWebTime()
{
    QUdpSocket socket;
    socket.setProxy(QNetworkProxy::NoProxy);
    socket.connectToHost(QString::fromStdString(deployment::text("timeServer.host")),
                         quint16(deployment::number("timeServer.port")));
    if (!waitUntilConnected(socket) || socket.write(request()) != packetSize || !socket.waitForReadyRead(timeoutMs))
        return -1;

    QByteArray response;
    // If several datagrams have arrived, the last one counts.
    while (socket.hasPendingDatagrams())
        response = socket.receiveDatagram().data();
    return transmitTimeOf(response);
}
