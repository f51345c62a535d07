#include "streams/FieldWriter.h"
#include "streams/ZdrTcpbufferSession.h"

#include <Corvane/Corvane.h>

using namespace KESH;

namespace {

constexpr int queryTimeoutMs = 10000;
constexpr int sectionPageSize = 500;

} // namespace

long ZdrTcpbufferSession::readData(unsigned char *buffer, int capacity)
{
    void *const stream = handle();
    return stream ? KQ_player_read_data(stream, buffer, capacity) : 0;
}

std::int64_t ZdrTcpbufferSession::getDeviceTime()
{
    void *const stream = handle();
    return stream ? KQ_player_get_ipcamtime(stream) : 0;
}

int ZdrTcpbufferSession::preSetupP2PChannel()
{
    void *const stream = handle();
    return stream ? KQ_player_pre_setup_p2p_channel(stream, nullptr) : 0;
}

void ZdrTcpbufferSession::updateApModeParam(const ZdrSessionParam &apParam)
{
    _APModeUpdateParam update{};
    deriveApKeys(apParam);
    apParam.apHost.copy(update.servername, sizeof update.servername - 1);
    update.port = apParam.apPort;
    KQ_player_update_apmode_param(handle(), &update);
}

int ZdrTcpbufferSession::getSdCardSectionList(std::int64_t startTime, std::int64_t endTime,
                                              const std::string &requestId, _TCP_OUTTIMELINEPARAM *out)
{
    constexpr char logName[] = "ZdrTcpbufferSession::getSdCardSectionList";
    if (out)
        *out = {};
    int result = -1;
    if (void *const stream = handle()) {
        _TCP_INTIMELINEPARAM range{startTime, endTime, sectionPageSize};
        PlayerLog::info(logName, "Start KQ_player_get_timeline_section_list");
        result = KQ_player_get_timeline_section_list(stream, &range, out, requestId.c_str(), queryTimeoutMs);
        PlayerLog::info(logName, "End KQ_player_get_timeline_section_list,result:{}", result);
    }
    PlayerLog::info(logName, "getSdCardSectionList : {}", result);
    return result;
}
