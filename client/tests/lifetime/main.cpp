// Starts and exits like the client. Prints every table of constants, and the construction and destruction of the
// singletons.

#include "Constants.h"

#include <Singletons.h>
#include <core/JxEventName.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <globals/GlobalObj.h>
#include <globals/SharedObjects.h>
#include <pages/alarms/pushed/FireAlarmInfos.h>
#include <pages/devicesettings/MgrPcSetting.h>
#include <pages/faces/FaceManagerCenter.h>
#include <records/DeviceMgr.h>
#include <records/JxPermissionsManager.h>
#include <records/StoreMgr.h>
#include <restmgr/JxHttpData.h>
#include <restmgr/JxNetManager.h>
#include <restmgr/SessionRenewal.h>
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
#include <list>
#include <typeinfo>

namespace {

template <typename T>
struct Slot : Base::CSingleton<T>
{
    static bool isEmpty() { return !Base::CSingleton<T>::m_Instance; }
};

struct Silent
{
    const char *name;
    bool (*isGone)();
};

// The singletons whose destruction emits no signal. Never destroyed, since it is needed until the last one.
std::list<Silent> &silent = *new std::list<Silent>;

void say(const char *name, const char *what)
{
    std::printf("%s %s\n", name, what);
    std::fflush(stdout);
}

// One that calls this lies between any two silent ones, so the whole order can be observed.
void sayDestroyed(const char *name)
{
    silent.remove_if([](const Silent &singleton) {
        const bool isGone = singleton.isGone();
        if (isGone)
            say(singleton.name, "is destroyed");
        return isGone;
    });
    say(name, "is destroyed");
}

template <typename T>
void make()
{
    static const char *const name = abi::__cxa_demangle(typeid(T).name(), nullptr, nullptr, nullptr);
    say(name, Slot<T>::isEmpty() ? "is made" : "was there before");
    T *instance = Base::CSingleton<T>::Instance();
    if constexpr (std::is_base_of_v<QObject, T>)
        QObject::connect(instance, &QObject::destroyed, [] { sayDestroyed(name); });
    else
        silent.push_back({name, Slot<T>::isEmpty});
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
    static const std::string *const constants = new std::string(describeConstants()); // needed until the very end
    std::fputs(constants->c_str(), stdout);

    // Deliberately not in the order of their destruction.
    say("The main routine", "starts");
    makeAll<Base::CCaptureDump, DeviceMgr, FaceManagerCenter, FireAlarmInfos, GlobalObj, JxEventName, JxHttpData,
            JxNetManager, JxPermissionsManager, MgrPcSetting, Pennock, QvCore, QvDataCore, QvGrpc, qv::QvHostConfig,
            SessionRenewal, StoreMgr, VideoManager, VideoPollManager, VoIPIntegrateMgr>();
    QObject::connect(Base::CSingleton<QvDataCore>::Instance(), &QObject::destroyed,
                     [] { say("The constants", describeConstants() == *constants ? "are still there" : "are gone"); });

    g_sharedPictures.load();
    releaseSharedObjects();
    say("The main routine", "ends");
}
