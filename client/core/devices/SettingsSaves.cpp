#include "core/devices/SettingsSaves.h"

#include "restmgr/RequestGuard.h"

#include <QCoreApplication>
#include <QHash>

#include <mutex>
#include <vector>

namespace {

struct Camera
{
    int saves = 0;
    std::vector<std::function<void()>> loads; // that wait for them
};

std::mutex mutex;                            // guards the next one
auto &cameras = *new QHash<QString, Camera>; // by device id. The last change may outlast the static objects

void end(const QString &deviceId)
{
    const std::lock_guard lock(mutex);
    if (--cameras[deviceId].saves > 0)
        return;
    for (const auto &load : cameras.take(deviceId).loads)
        QMetaObject::invokeMethod(qApp, load, Qt::QueuedConnection);
}

} // namespace

std::shared_ptr<void> settingsSaves::begin(const QString &deviceId)
{
    const std::lock_guard lock(mutex);
    ++cameras[deviceId].saves;
    return {nullptr, [=](void *) { end(deviceId); }};
}

void settingsSaves::loadAfter(const QString &deviceId, const RequestGuard &guard, const std::function<void()> &load)
{
    std::unique_lock lock(mutex);
    const auto camera = cameras.find(deviceId);
    if (camera != cameras.end()) {
        camera->loads.push_back([=] {
            if (guard.isWanted())
                loadAfter(deviceId, guard, load); // a page may save in several steps
        });
        return;
    }
    lock.unlock();
    load();
}
