#pragma once

#include <QImage>
#include <QProcess>
#include <QTemporaryDir>

namespace tour {

// What an independent decoder reads from the QR code in a screenshot; empty when it finds none.
inline QByteArray readQrCode(const QImage &screen)
{
    const QTemporaryDir folder;
    screen.save(folder.filePath("screen.png"));
    QProcess decoder;
    decoder.start("zbarimg", {"--quiet", "--raw", "--oneshot", "-Sbinary", folder.filePath("screen.png")});
    decoder.waitForFinished();
    return decoder.readAllStandardOutput();
}

} // namespace tour
