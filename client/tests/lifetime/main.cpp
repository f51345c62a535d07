// Lives as the client does, and prints which of its singletons are made and destroyed meanwhile.

#include <Singletons.h>
#include <core/DeviceMgr.h>
#include <core/JxEventName.h>
#include <core/JxPermissionsManager.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <core/StoreMgr.h>
#include <globals/SharedObjects.h>
#include <pages/alarms/FireAlarmInfos.h>
#include <pages/devicesettings/MgrPcSetting.h>
#include <pages/faces/FaceManagerCenter.h>
#include <restmgr/JxHttpData.h>
#include <restmgr/JxNetManager.h>
#include <video/GlobalObj.h>
#include <video/VideoManager.h>
#include <video/VideoPollManager.h>
#include <video/VoIPIntegrateMgr.h>

#include <Brannock/QvHostConfig.h>
#include <Pennock/Pennock.h>
#include <PlatformPush/QvGrpc.h>
#include <Tervain/CaptureDump.h>

#include <QApplication>

#include <cxxabi.h>

#include <cstdio>
#include <typeinfo>
#include <vector>

namespace {

struct Singleton
{
    const char *name;
    bool (*exists)();
    bool wasDestroyed = false;
};

// Never destroyed, as it is needed until the very end.
std::vector<Singleton> &singletons = *new std::vector<Singleton>;

template <typename T>
struct Slot : Base::CSingleton<T>
{
    static bool isFilled() { return Base::CSingleton<T>::m_Instance != nullptr; }
};

// Each QObject among them calls it at its end. That shows the order of the others too, as no two of these follow each
// other.
void printDestroyed()
{
    for (auto singleton = singletons.rbegin(); singleton != singletons.rend(); ++singleton) {
        if (!singleton->exists() && !singleton->wasDestroyed) {
            std::printf("%s is destroyed\n", singleton->name);
            singleton->wasDestroyed = true;
        }
    }
    std::fflush(stdout);
}

template <typename T>
void make()
{
    const char *name = abi::__cxa_demangle(typeid(T).name(), nullptr, nullptr, nullptr);
    if (Slot<T>::isFilled())
        std::printf("%s was there before\n", name);
    T *instance = Base::CSingleton<T>::GetInstance();
    singletons.push_back({name, Slot<T>::isFilled});
    if constexpr (std::is_base_of_v<QObject, T>)
        QObject::connect(instance, &QObject::destroyed, printDestroyed);
}

template <typename... T>
void makeAll()
{
    (make<T>(), ...);
}

} // namespace

int main(int argc, char **argv)
{
    createFirstSingletons();
    const QApplication application(argc, argv);
    makeAll<QvDataCore, GlobalObj, QvCore, JxEventName, VideoManager, MgrPcSetting, JxHttpData, DeviceMgr, JxNetManager,
            JxPermissionsManager, FaceManagerCenter, QvGrpc, Pennock, VideoPollManager, qv::QvHostConfig, StoreMgr,
            FireAlarmInfos, VoIPIntegrateMgr, Base::CCaptureDump>();
    g_sharedPictures.load();
    releaseSharedObjects();
    std::puts("The main routine ends");
}
