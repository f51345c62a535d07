// What an organisation of 100,000 cameras in 1,000 branches ("ours") costs, against one of 1,000 cameras in 10
// ("plain"). The large one should reach at least half the speed, and need at most 4 KB a camera.

#include "core/managers/CameraItems.h"
#include "core/models/ModelStore.h"
#include "devicetree/organisation/StoreDelegateBase.h"
#include "globals/GlobalObj.h"
#include "records/DeviceMgr.h"
#include "records/ModelDeviceInfo.h"
#include "records/StoreMgr.h"
#include "video/VideoManager.h"

#include <QApplication>
#include <QJsonObject>
#include <QScrollBar>

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {

constexpr int camerasPerBranch = 100;
constexpr int smallSize = 1000;
constexpr int largeSize = 100000;

std::size_t bytesInUse()
{
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

// A camera as the organisation service lists it.
QJsonObject cameraItem(int number, const QString &branchId)
{
    const QString serial = "WW" + QString::number(24000000 + number);
    const QJsonObject label = {{"id", 3}, {"labelName", "Shop floor"}};
    return {{"cameraId", number},
            {"cameraName", "Entrance " + QString::number(number)},
            {"mac", serial},
            {"serialNo", serial},
            {"branchId", branchId},
            {"cloudId", QString::number(number)},
            {"latitude", 31.2286},
            {"longitude", 121.4547},
            {"type", 0},
            {"labelList", QJsonArray{label}}};
}

// The registries and a tree in which every branch is loaded.
struct Organisation
{
    explicit Organisation(int cameraCount)
    {
        const std::size_t before = bytesInUse();
        QVector<QString> branchIds;
        for (int i = 0; i < cameraCount / camerasPerBranch; ++i)
            branchIds.append(QString::number(1000 + i));
        tree.AppendBmsRootItems("root");
        tree.AppendBmsItems("root", branchIds, {}, false);
        for (const QString &branchId : qAsConst(branchIds)) {
            for (int i = 0; i < camerasPerBranch; ++i)
                addCamera(branchId);
            tree.AppendBmsItems(branchId, {}, cameraIds.mid(cameraIds.size() - camerasPerBranch), false);
        }
        bytesPerCamera = double(bytesInUse() - before) / cameraCount;
    }

    ~Organisation()
    {
        DeviceMgr::Instance()->Clear();
        StoreMgr::Instance()->Clear();
    }

    void addCamera(const QString &branchId)
    {
        ModelDeviceInfo camera;
        camera.fromJson(cameraItem(cameraIds.size(), branchId));
        const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(camera.mac);
        copyCameraItem(camera, {}, *device);
        device->setBranchId(branchId);
        cameraIds.append(camera.mac);
    }

    ModelStore tree;
    QVector<QString> cameraIds;
    double bytesPerCamera = 0;
};

using Operation = void (*)(ModelStore &tree, const QString &deviceId);

void lookUp(ModelStore &tree, const QString &deviceId)
{
    store_node *node = nullptr;
    benchmark::DoNotOptimize(DeviceMgr::Instance()->GetDevice(deviceId));
    benchmark::DoNotOptimize(tree.GetModeIndexByDeviceId(node, deviceId));
}

void changeOnlineState(ModelStore &tree, const QString &deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    device->onlineStatus = !device->isOnline();
    tree.UpdateStoreStatus(device->getBranchId());
}

// Device records hold pixmaps, which need an application object. It lives until the process ends.
void startQt()
{
    static int argumentCount = 0;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    if (!qApp)
        new QApplication(argumentCount, nullptr);
}

// Each turn moves on by `stride` cameras.
void measure(benchmark::State &state, Operation operation, int cameraCount, int stride)
{
    startQt();
    Organisation organisation(cameraCount);
    int camera = cameraCount / 2;
    for (auto _ : state) {
        camera = (camera + stride) % cameraCount;
        operation(organisation.tree, organisation.cameraIds.at(camera));
    }
    state.counters["bytes/camera"] = organisation.bytesPerCamera;
}

// One step of the scroll bar with a repaint of the whole tree, which should take under 16 ms.
void scroll(benchmark::State &state, int cameraCount, int openBranches)
{
    startQt();
    GlobalObj::Instance()->InitTables();
    VideoManager::Instance()->initAdapters();
    Organisation organisation(cameraCount);
    StoreDelegateBase view;
    view.setModel(&organisation.tree);
    const QModelIndex root = organisation.tree.index(0, 0);
    view.expand(root);
    for (int row = 0; row < openBranches; ++row)
        view.expand(organisation.tree.index(row, 0, root));
    view.resize(298, 800);
    view.show();
    QApplication::processEvents();

    QScrollBar *const bar = view.verticalScrollBar();
    const int cameraRows = std::min(bar->maximum(), openBranches * camerasPerBranch);
    for (auto _ : state) {
        bar->setValue((bar->value() + 3) % cameraRows);
        benchmark::DoNotOptimize(view.viewport()->grab());
    }
    releaseSharedObjects();
}

// "OneCamera" shows how the work grows with the organisation. "EveryCamera" adds the cache misses: the small
// organisation fits into the processor's caches, the large one does not.
[[maybe_unused]] const bool isRegistered = [] {
    const std::pair<std::string, Operation> operations[] = {{"LookUp", lookUp}, {"OnlineState", changeOnlineState}};
    const std::pair<std::string, int> strides[] = {{"OneCamera", 0}, {"EveryCamera", 7919}};
    for (const auto &[name, operation] : operations) {
        for (const auto &[cameras, stride] : strides) {
            benchmark::RegisterBenchmark((name + cameras + "/plain").c_str(), measure, operation, smallSize, stride);
            benchmark::RegisterBenchmark((name + cameras + "/ours").c_str(), measure, operation, largeSize, stride);
        }
    }
    benchmark::RegisterBenchmark("Scroll/plain", scroll, camerasPerBranch, 1)->Unit(benchmark::kMillisecond);
    benchmark::RegisterBenchmark("Scroll/ours", scroll, largeSize, 50)->Unit(benchmark::kMillisecond);
    return true;
}();

} // namespace
