#include "core/managers/MgrDevThumbnail.h"

#include "core/QvDataCore.h"
#include "core/devices/CloudThumbnail.h"
#include "core/devices/DeviceToken.h"
#include "globals/LogExcerpt.h"
#include "globals/OutsideImage.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"

#include <Pennock/Folders.h>
#include <PlatformOs/Threads.h>
#include <Tervain/Logger.h>

#include <QTimer>

namespace {

constexpr int parallelRequests = 3;
constexpr int maxRetries = 10;
constexpr int retryDelay = 1000; // milliseconds

int LoadCachedThumbnail(const QString &deviceId, DeviceInfo &device)
{
    // The id comes from the service and must not lead out of the folder.
    const bool isFileName = !deviceId.contains('/') && !deviceId.contains('\\') && !deviceId.contains("..");
    QImage image;
    if (isFileName)
        image = outsideImage::read(QString::fromStdString(qv::GetThumbnailPath()) + deviceId + ".jpg");
    device.thumbnail = QPixmap::fromImage(image);
    return image.isNull() ? -1 : 0;
}

// A failure keeps the former thumbnail.
int RequestJxThumbnail(const QString &deviceId, DeviceInfo &device)
{
    const char function[] = "MgrDevThumbnail::RequestJxThumbnail";
    Log::info(function, "####JxGetThumbnail start,deviceId:{}", deviceId.toStdString());
    QString url;
    const QPixmap image = JxNetManager::Instance()->getDeviceSnapshot(deviceId, &url, true);
    if (image.isNull()) {
        Log::info(function, "####JxGetThumbnail ERROR data empty, deviceId:{}, url: {} ", deviceId.toStdString(),
                  withoutQuery(url));
        return -1;
    }
    device.thumbnail = image;
    Log::info(function, "####JxGetThumbnail end,deviceId:{}", deviceId.toStdString());
    return 0;
}

// A failure clears the former thumbnail.
int RequestAddSelfThumbnail(const QString &deviceId, DeviceInfo &device)
{
    const char function[] = "MgrDevThumbnail::RequestAddSelfThumbnail";
    if (const int status = device.token.isEmpty() ? fetchDeviceToken(deviceId, device).status : 0; status != 0) {
        Log::error(function, "{} GetDeviceInfo fail,status:{}", __LINE__, status);
        device.thumbnail = QPixmap();
        return status;
    }
    Log::info(function, "####GetThumbnail start,deviceId:{}", deviceId.toStdString());
    std::string url;
    const bool hasUrl = qv::GetThumbnail(device.GetDeviceInfo(), url) == 0;
    Log::info(function, "####GetThumbnail end,deviceId:{}", deviceId.toStdString());
    const QPixmap image =
        hasUrl ? JxNetManager::Instance()->getThumbnailRequest(QString::fromStdString(url), true) : QPixmap();
    device.thumbnail = image;
    return image.isNull() ? -1 : 0;
}

} // namespace

MgrDevThumbnail::MgrDevThumbnail(QObject *parent) : QObject(parent)
{
    m_pool.setMaxThreadCount(parallelRequests);
    m_pool.setExpiryTimeout(-1); // starting a thread again could hold up the GUI thread
}

MgrDevThumbnail::~MgrDevThumbnail()
{
    stop();
}

void MgrDevThumbnail::RequestThumbnail(QString deviceId)
{
    if (deviceId.isEmpty())
        Log::warn("MgrDevThumbnail::RequestThumbnail", "Device id empty");
    else
        startTask(deviceId, RequestGuard());
}

void MgrDevThumbnail::stop()
{
    m_isStopped = true;
    m_pool.clear();
    m_pool.waitForDone();
}

void MgrDevThumbnail::startTask(const QString &deviceId, const RequestGuard &guard)
{
    if (!m_isStopped)
        m_pool.start([this, deviceId, guard] { runTask(deviceId, guard); });
}

void MgrDevThumbnail::runTask(const QString &deviceId, const RequestGuard &guard)
{
    QSharedPointer<DeviceInfo> device;
    if (m_isStopped || !guard.ifWanted([&] { device = DeviceMgr::Instance()->GetDevice(deviceId); }))
        return;
    os::prepareThread("thumbnails");
    const int family = device->type;
    const auto source = family == DEVICE_FACTORY_GB   ? LoadCachedThumbnail
                        : family == DEVICE_FACTORY_JX ? RequestJxThumbnail
                                                      : RequestAddSelfThumbnail;
    const int result = source(deviceId, *device);
    const int formerAttempts = device->thumbnailState++;

    if (result == 0) {
        QvDataCore::Instance()->Deliver(guard, [deviceId] {
            emit QvDataCore::Instance()->signalUpdateHistoryWidget();
            emit QvDataCore::Instance()->signalUpdateThumbnail(deviceId);
        });
    } else if (family != DEVICE_FACTORY_GB && formerAttempts < maxRetries) { // waiting makes no file appear
        // The pause passes on the manager's thread, which leaves the pool free for other devices.
        QMetaObject::invokeMethod(this, [this, deviceId, guard] {
            QTimer::singleShot(retryDelay, this, [this, deviceId, guard] { startTask(deviceId, guard); });
        });
    }
}
