#include "Singletons.h"

#include <core/JxEventName.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <globals/GlobalObj.h>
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

namespace {

template <typename T>
struct Singleton : Base::CSingleton<T>
{
    static void destroy() { Base::CSingleton<T>::m_Instance.reset(); }
};

template <typename... T>
void destroy()
{
    (Singleton<T>::destroy(), ...);
}

// Runs at a normal exit, before the client's constants are destroyed. A destructor may use the singletons later in the
// list, but not earlier ones or function-local statics: those are already destroyed.
__attribute__((destructor)) void destroySingletons()
{
    destroy<Base::CCaptureDump, VoIPIntegrateMgr, FireAlarmInfos, StoreMgr, qv::QvHostConfig, VideoPollManager, Pennock,
            QvGrpc, SessionRenewal, FaceManagerCenter, JxPermissionsManager, JxNetManager, DeviceMgr, JxHttpData,
            MgrPcSetting, VideoManager, JxEventName, QvCore, GlobalObj, QvDataCore>();
}

} // namespace

void createFirstSingletons()
{
    Base::CSingleton<qv::QvHostConfig>::Instance();
}
