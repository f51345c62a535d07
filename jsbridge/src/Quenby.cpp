#include <Quenby/Quenby.h>

#include "PageCall.h"

namespace {

// No exception may reach the engine.
template <Quenby::Callback callback>
jsValue guarded(JsExecStateInfo *call, void *bridge)
{
    try {
        return callback(call, bridge);
    } catch (...) {
        return 0;
    }
}

} // namespace

Quenby::Quenby(QObject *parent) : QObject(parent)
{
    const struct
    {
        const char *name;
        Callback *callback;
        unsigned argumentCount = 1;
    } functions[] = {
        {"QtBridge_LoginResultCallBack", guarded<QtBridge_LoginResultCallBack>},
        {"QtBridge_LoginDataCallBack", guarded<QtBridge_LoginDataCallBack>},
        {"QtBridge_PopupCallBack", guarded<QtBridge_PopupCallBack>},
        {"QtBridge_CloseDialog", guarded<QtBridge_CloseDialog>},
        {"QtBridge_OpenPage", guarded<QtBridge_OpenPage>},
        {"QtBridge_ReLogin", guarded<QtBridge_ReLogin>},
        {"QtBridge_EventListPlayVideoCallBack", guarded<QtBridge_EventListPlayVideoCallBack>},
        {"QtBridge_EventSinglePlayVideoCallBack", guarded<QtBridge_EventSinglePlayVideoCallBack>},
        {"QtBridge_EventSinglePlayVideoCallBackAi", guarded<QtBridge_EventSinglePlayVideoCallBackAi>},
        {"QtBridge_AiAlertPlayVideoCallBack", guarded<QtBridge_AiAlertPlayVideoCallBack>},
        {"QtBridge_Download", guarded<QtBridge_Download>},
        {"QtBridge_LoadFinish", guarded<QtBridge_LoadFinish>},
        {"QtBridge_PlayVideo", guarded<QtBridge_PlayVideo>},
        {"QtBridge_PlayLiveVideo", guarded<QtBridge_PlayLiveVideo>},
        {"QtBridge_StopVideo", guarded<QtBridge_StopVideo>},
        {"QtBridge_MoveVideoWnd", guarded<QtBridge_MoveVideoWnd>},
        {"QtBridge_ShowVideoWnd", guarded<QtBridge_ShowVideoWnd>},
        {"QtBridge_HideVideoWnd", guarded<QtBridge_HideVideoWnd>},
        {"QtBridge_ShowFullScreen", guarded<QtBridge_ShowFullScreen>},
        {"QtBridge_ShowNormal", guarded<QtBridge_ShowNormal>},
        {"QtBridge_EditFaceInfo", guarded<QtBridge_EditFaceInfo>},
        {"QtBridge_AddFaceInfo", guarded<QtBridge_AddFaceInfo>},
        {"QtBridge_UpdatePage", guarded<QtBridge_UpdatePage>, 2},
        {"QtBridge_FocusMainWnd", guarded<QtBridge_FocusMainWnd>},
        {"QtBridge_GetTimezone", guarded<QtBridge_GetTimezone>},
        {"QtBridge_IsConnectToInternet", guarded<QtBridge_IsConnectToInternet>},
        {"QtBridge_ShowNetworkNotConnectTip", guarded<QtBridge_ShowNetworkNotConnectTip>},
        {"QtBridge_LogInfo", guarded<QtBridge_LogInfo>},
        {"QtBridge_LogWarn", guarded<QtBridge_LogWarn>},
        {"QtBridge_LogError", guarded<QtBridge_LogError>},
        {"QtBridge_CoordinatePicker", guarded<QtBridge_CoordinatePicker>},
        {"QtBridge_PlayVideoFormMap", guarded<QtBridge_PlayVideoFormMap>},
        {"QtBridge_GetTreeNodeChildren", guarded<QtBridge_GetTreeNodeChildren>},
        {"QtBridge_GetTreeNodeDeviceList", guarded<QtBridge_GetTreeNodeDeviceList>},
        {"QtBridge_RunBackgroundTask", guarded<QtBridge_RunBackgroundTask>},
        {"ShowBackgroundTaskWnd", guarded<QtBridge_ShowBackgroundTaskWnd>},
        {"QtBridge_CloseBackgroundTaskWnd", guarded<QtBridge_CloseBackgroundTaskWnd>},
        {"QtBridge_DetailInfo", guarded<QtBridge_DetailInfo>},
        {"QtBridge_FullScreen", guarded<QtBridge_FullScreen>},
        {"QtBridge_GetDeviceList", guarded<QtBridge_GetDeviceList>},
        {"QtBridge_PlayCardVideo", guarded<QtBridge_PlayCarVideo>},
        {"QtBridge_PopupCallBackSubscribe", guarded<QtBridge_PopupCallBackSubscribe>},
        {"QtBridge_OpenWebWidget", guarded<QtBridge_OpenWebWidget>},
        {"QtBridge_OpenUrlInNewTab", guarded<QtBridge_OpenUrlInNewTab>},
        {"QtBridge_GetClientInfoData", guarded<QtBridge_GetClientInfoData>},
    };

    engine.initialize();
    for (const auto &function : functions)
        engine.wkeJsBindFunction(function.name, function.callback, this, function.argumentCount);
}

Quenby *JsBridgeInst()
{
    static Quenby bridge;
    return &bridge;
}
