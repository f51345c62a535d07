#include "restmgr/JxWebImageManager.h"

#include "globals/LogExcerpt.h"
#include "globals/OutsideImage.h"
#include "globals/ScreenPixels.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Downloads.h"

#include <PlatformOs/Folders.h>
#include <Tervain/Logger.h>

#include <QBuffer>
#include <QCryptographicHash>
#include <QFile>
#include <QFutureWatcher>
#include <QLabel>
#include <QStandardPaths>
#include <QtConcurrentRun>

namespace {

constexpr char logName[] = "JxWebImageManager::downloadImage";
constexpr char pendingImageName[] = "pendingWebImage";

QImage decode(QIODevice &source)
{
    const QImage image = outsideImage::read(source);
    if (image.isNull())
        Log::error(logName, "{} loadFromData error", __LINE__);
    return image;
}

QImage fetchImage(const QString &url, qint64 *size = nullptr)
{
    QBuffer buffer;
    JxWebImageManager::downloadImage(url, &buffer.buffer());
    if (size)
        *size = buffer.size();
    if (buffer.size() > 0)
        return decode(buffer);
    Log::error(logName, "{} downloadImage error : {}", __LINE__, withoutQuery(url));
    return {};
}

void show(const QImage &image, QLabel &label, Qt::AspectRatioMode mode)
{
    label.setPixmap(image.isNull() ? QPixmap() : QPixmap::fromImage(scaledForScreen(image, label.size(), mode)));
}

bool showCached(const QString &url, QLabel &label, Qt::AspectRatioMode mode)
{
    QFile file(JxWebImageManager::cacheFilePath(url));
    const QImage image = file.open(QIODevice::ReadOnly) ? decode(file) : QImage();
    if (!image.isNull())
        show(image, label, mode);
    return !image.isNull();
}

// A label's newest request is represented by a child object; deleting that drops the request.
void dropPendingImage(QLabel &label)
{
    auto *const request = label.findChild<QFutureWatcherBase *>(pendingImageName, Qt::FindDirectChildrenOnly);
    if (request)
        request->cancel(); // a download that still waits for a thread would delay the wanted ones
    delete request;
}

} // namespace

JxWebImageManager::JxWebImageManager()
{
    qRegisterMetaType<QPixmap>("QPixmap");
}

void JxWebImageManager::downloadImage(const QString &url, QByteArray *bytes, std::chrono::seconds longest)
{
    const HttpResponse response = downloadWithStatus(url, logName, outsideImage::maxBytes, longest);
    if (response.error != 0)
        Log::error(logName, "{} DownloadImage failure with url: {}, {}", __LINE__, response.error, withoutQuery(url));
    else if (response.body.isEmpty())
        Log::error(logName, "{} DownloadImage failure with NoData: {}", __LINE__, withoutQuery(url));
    else
        *bytes = response.body;
}

void JxWebImageManager::downloadImage(const QString &url, QPixmap *image, qint64 *size)
{
    if (const QImage loaded = fetchImage(url, size); !loaded.isNull())
        *image = QPixmap::fromImage(loaded);
}

void JxWebImageManager::showWebImageAsync(const QString &url, QLabel *label, Qt::AspectRatioMode mode, bool refresh)
{
    dropPendingImage(*label);
    if (!showCached(url, *label, mode))
        label->setPixmap({}); // the previous image must not stand beside the texts of the new one
    else if (!refresh)
        return;
    auto *const watcher = new QFutureWatcher<QImage>(label);
    watcher->setObjectName(pendingImageName);
    connect(watcher, &QFutureWatcherBase::finished, label, [watcher, label, mode, guard = RequestGuard()] {
        if (guard.isWanted())
            show(watcher->result(), *label, mode);
        watcher->deleteLater();
    });
    watcher->setFuture(QtConcurrent::run([url] { return fetchImage(url); }));
}

void JxWebImageManager::clearWebImage(QLabel *label)
{
    dropPendingImage(*label);
    label->clear();
}

QString JxWebImageManager::cacheFilePath(const QString &url)
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + "/cacheImgs";
    os::makeFolder(folder.toStdString(), 0700);
    return folder + '/' + QCryptographicHash::hash(url.toUtf8(), QCryptographicHash::Sha256).toHex();
}
