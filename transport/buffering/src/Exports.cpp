// The exported functions that concern the process and the life of a stream.

#include <Corvane/Corvane.h>

#include "Registry.h"
#include "common/CaFile.h"
#include "common/Network.h"
#include "common/Strings.h"
#include "manager/AudioVideoManager.h"
#include "p2p/P2PChannelMgr.h"

#include <cstdlib>

namespace KESH {

namespace {

constexpr char version[] = "1.0.0.10685_974883c";

std::mutex initMutex; // guards isInitialised
bool isInitialised = false;

void startP2PClient(const _TCPBufferInitParam &param)
{
    const std::string stunHosts = FieldText(param.stunserver), turnHosts = FieldText(param.turnserver);
    CORVANE_LOG("stun:%s turn:%s\n", stunHosts.c_str(), turnHosts.c_str());
    if (stunHosts.empty() || turnHosts.empty())
        return;
    P2PChannelMgr &channels = P2PChannelMgr::GetInstance();
    channels.SetMsgCallback(P2PBufferNew::sOnP2PMsg, P2PBufferNew::sOnRTT);
    channels.SetServerAddr(stunHosts, param.stunport, turnHosts, param.turnport);
    channels.Init();
    channels.StartP2PClient();
}

} // namespace

int KQ_player_tcpbuffer_init(_TCPBufferInitParam *param)
{
    CORVANE_LOG("KQ_player_tcpbuffer_init, version is:%s\n", version);
    const std::lock_guard lock(initMutex);
    if (!param || isInitialised)
        return -1;
    Network::GetInstance().SetIpModePriority(param->ipmodepriority);
    if (!GenerateCafile()) {
        CORVANE_LOG("generate cafile failed\n");
        return -1;
    }
    startP2PClient(*param);
    isInitialised = true;
    return 0;
}

int KQ_player_tcpbuffer_uninit()
{
    const std::lock_guard lock(initMutex);
    P2PChannelMgr::GetInstance().Uninit();
    isInitialised = false;
    return 0;
}

const char *KQ_player_get_version()
{
    CORVANE_LOG("version is %s.\n", version);
    return version;
}

void KQ_player_set_log_level(TCPBufferLogLevel level)
{
    SetLogSwitch(level != TCPBUFFER_LOG_OFF);
}

void KQ_player_set_log_path(const char *folder)
{
    SetLogFilePath(folder);
}

int KQ_player_set_network_status(bool up)
{
    CORVANE_LOG("set network status:%d.\n", up);
    for (const StreamPtr &stream : GetAllInstances())
        stream->SetNetworkStatus(up);
    return 0;
}

void *KQ_player_ts_create(_tagtsParam *param, int flags)
{
    StreamPtr stream;
    try {
        stream = std::make_shared<AudioVideoManager>(flags);
    } catch (const std::bad_alloc &) {
        CORVANE_LOG("audiovideoManager create failed!\n");
        return nullptr;
    }
    if (stream->StartBuffer(param) != 0) {
        CORVANE_LOG("start buffer failed!\n");
        return nullptr;
    }
    void *handle = RegisterInstance(stream, flags & FLAG_CHECK_HANDLES);
    CORVANE_LOG("init tcpbuffer:%p[%p]\n", handle, static_cast<void *>(stream.get()));
    return handle;
}

int KQ_player_ts_destroy(void *handle)
{
    const StreamPtr stream = UnregisterInstance(handle);
    if (!stream)
        return -1;
    CORVANE_LOG("start uninit tcpbuffer:%p\n", handle);
    stream->Shutdown();
    CORVANE_LOG("finish uninit tcpbuffer:%p\n", handle);
    return 0;
}

int KQ_player_release_timeline_list(_TCP_OUTTIMELINEPARAM *list)
{
    if (!list)
        return 0;
    std::free(list->events);
    std::free(list->sections);
    *list = {};
    return 1;
}

void KQ_player_ts_release_thumbnail(void *, unsigned char **buffer)
{
    if (!buffer)
        return;
    std::free(*buffer);
    *buffer = nullptr;
}

} // namespace KESH
