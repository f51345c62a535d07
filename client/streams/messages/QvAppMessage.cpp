#include "streams/messages/QvAppMessage.h"

#include "cloudapi/text/CurrentTime.h"
#include "streams/PrettyJson.h"

#include <atomic>
#include <variant>
#include <vector>

using namespace appmessage;

namespace {

std::atomic<std::int64_t> settingCounter{1000000};
std::atomic<std::int64_t> controlCounter{1000000};

struct RequestParams
{
    void save(cereal::JSONOutputArchive &archive) const
    {
        for (const auto &member : members)
            std::visit([&](const auto &value) { archive(cereal::make_nvp(member.first, value)); }, member.second);
    }

    std::vector<std::pair<const char *, std::variant<std::int32_t, std::string>>> members;
};

struct Content
{
    void save(cereal::JSONOutputArchive &archive) const
    {
        archive(CEREAL_NVP(request), CEREAL_NVP(subRequest), CEREAL_NVP(requestParams));
    }

    std::int32_t request;
    std::int32_t subRequest;
    RequestParams requestParams;
};

struct QvAppMessage
{
    std::string text() const
    {
        return toPrettyJson(CEREAL_NVP(msgTimeStamp), CEREAL_NVP(msgSession), CEREAL_NVP(msgSequence),
                            CEREAL_NVP(msgCategory), CEREAL_NVP(msgContent));
    }

    std::int64_t msgSession;
    Content msgContent;
    std::int64_t msgTimeStamp = qv::GetCurrentTimeMs() / 1000;
    std::int64_t msgSequence = 0;
    std::string msgCategory = "camera";
};

std::string buildSetting(int request, int subRequest, decltype(RequestParams::members) params)
{
    return QvAppMessage{settingCounter++, {request, subRequest, {std::move(params)}}}.text();
}

} // namespace

namespace qv {

std::string BuildAppMessage(int request, int subRequest)
{
    return buildSetting(request, subRequest, {});
}

std::string BuildAppMessageWifi(const std::string &bssid, const std::string &encryption, const std::string &ssid,
                                const std::string &key)
{
    return buildSetting(Command, ConnectWifi,
                        {{"bssid", bssid}, {"encryption", encryption}, {"ssid", ssid}, {"key", key}});
}

std::string BuildAppMessageValueAction(int subRequest, int action, int value)
{
    return buildSetting(Command, subRequest, {{"action", action}, {"value", value}});
}

std::string BuildAppMessageAction(int subRequest, int action)
{
    return buildSetting(Command, subRequest, {{"action", action}});
}

std::string BuildAppMessageValue96(int value)
{
    return buildSetting(Command, Setting96, {{"value", value}});
}

std::string BuildAppMessageEx(int request, int subRequest, int value, const std::string &)
{
    Content content{request, subRequest, {}};
    content.requestParams.members.emplace_back("value", value);
    return QvAppMessage{++controlCounter, std::move(content)}.text();
}

std::string BuildPtzAppMessage(int kind, int value, const std::string &, const std::string &)
{
    switch (kind) {
    case QV_PTZ_STEP:
        return BuildAppMessageEx(Command, PtzStep, value);
    case QV_PTZ_MOVE:
        return BuildAppMessageEx(Command, PtzMove, value);
    case QV_PTZ_MOVE_STOP:
        return BuildAppMessageEx(Command, PtzMove, 0);
    case QV_PTZ_STEP_STOP:
        return BuildAppMessageEx(Command, PtzStep, 0);
    case QV_PTZ_COMMAND_81:
        return BuildAppMessageEx(Command, Ptz81, value);
    default:
        return {};
    }
}

} // namespace qv
