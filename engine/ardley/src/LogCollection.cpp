#include <Ardley/LogCollection.h>

#include <Ardley/GlobalConfiger.h>
#include <Ardley/VoskLog.h>

#include <json/json.h>

#include <algorithm>
#include <charconv>
#include <cstring>

namespace vosk {
namespace {

constexpr char Module[] = "LogCollect";
constexpr char CollectionVersion[] = "3.3";

GlobalConfiger *collectingConfiger(void *configer)
{
    auto *typed = static_cast<GlobalConfiger *>(configer);
    return typed && typed->GetConfigBaseData().bLogCollect ? typed : nullptr;
}

std::string compact(const Json::Value &value)
{
    Json::StreamWriterBuilder builder;
    builder["indentation"] = "";
    return Json::writeString(builder, value);
}

// A JSON object whose members keep their order and whose numbers have a fixed count of decimals.
class OrderedDocument
{
public:
    void add(const char *key, int value) { addRaw(key, std::to_string(value)); }
    void add(const char *key, const std::string &text) { addRaw(key, compact(text)); }
    void addDecimal(const char *key, float value, int decimals = 3)
    {
        // Not printf, whose decimal separator follows the locale.
        char number[64];
        const auto end = std::to_chars(number, std::end(number), value, std::chars_format::fixed, decimals).ptr;
        addRaw(key, std::string(number, end));
    }

    // Ends the object with a string that is shortened until the document fits into `limit` bytes.
    std::string finish(const char *key, std::string text, std::size_t limit)
    {
        const std::size_t room = limit - m_text.size() - std::strlen(key) - sizeof(",\"\":}");
        text.resize(std::min(text.size(), room));
        constexpr std::size_t LongestEscape = 6;
        for (std::size_t size; (size = compact(text).size()) > room;)
            text.resize(text.size() - std::max<std::size_t>(1, (size - room) / LongestEscape));
        add(key, text);
        return m_text + '}';
    }

private:
    void addRaw(const char *key, const std::string &value)
    {
        m_text += m_text.empty() ? "{\"" : ",\"";
        m_text += key;
        m_text += "\":" + value;
    }

    std::string m_text;
};

} // namespace

void CLogCollection::InitLCDefultValue()
{
    LogCollectionData fresh;
    fresh.strErrorMsg = m_data.strErrorMsg;
    m_data = fresh;
}

void CLogCollection::GetLogCollection_FishEyeType(unsigned type)
{
    static constexpr std::uint32_t bits[] = {0, 0, 0x1, 0x2, 0x4, 0x8, 0x10, 0x40, 0x100, 0, 0x200};
    const std::uint32_t bit = type < std::size(bits) ? bits[type] : 0;
    VOSK_TRACE("[%s] CLogCollection::GetLogCollection_FishEyeType dwDCFishEyeType = 0x%x\r\n", Module, bit);
    m_data.dwFishEyeTypeBits |= bit;
}

void CLogCollection::GetLogCollectionRenderingStart(void *configer, char *buffer, unsigned kind)
{
    GlobalConfiger *config = collectingConfiger(configer);
    if (!config || !buffer)
        return;
    const WJConfigerBaseData &options = config->GetConfigBaseData();

    static constexpr const char *actions[] = {"playerprepared", "codecchanged", "switchprepared"};
    Json::Value document;
    document["action"] = kind < std::size(actions) ? actions[kind] : "";
    document["sessionid"] = Json::Int64(m_data.llSessionId);
    document["version"] = EngineVersion;
    document["dcversion"] = CollectionVersion;
    document["iocon"] = m_data.dwIoConnect.load();
    document["playtyp"] = Json::UInt(m_data.dwPlayType);
    document["opencost"] = m_data.dwOpenCost.load();
    document["codecmod"] = options.bUseHWCodec.load();
    document["openglmod"] = options.bOpenGLESSupport.load();
    document["firstvid"] = m_data.dwFirstVideo.load();
    document["firstvidnonet"] = m_data.dwFirstVideo - m_data.dwIoConnect - m_data.dwOpenCost;
    document["videores"] = m_data.dwVideoRes.load();
    document["videotyp"] = m_data.dwVideoType.load();
    document["audiotyp"] = m_data.dwAudioType.load();

    const std::string text = compact(document) + '\n';
    text.copy(buffer, text.size());
    VOSK_TRACE("[%s] CLogCollection::GetLogCollectionRenderingStart out pPreparedJason:%s\r\n", Module, text.c_str());
}

void CLogCollection::GetLogCollectionStopped(void *configer, char *buffer, int switched)
{
    GlobalConfiger *config = collectingConfiger(configer);
    if (!config || !buffer)
        return;
    const WJConfigerBaseData &options = config->GetConfigBaseData();
    const LogCollectionData data = m_data;

    OrderedDocument document;
    document.add("action", switched ? "playerswitch" : "playerstop");
    document.add("sessionid", std::to_string(data.llSessionId));
    document.add("dcversion", CollectionVersion);
    document.add("playtyp", data.dwPlayType);
    document.add("iotyp", data.dwIoType);
    document.addDecimal("videodec", data.fVideoDec);
    document.add("livedelay", data.dwLiveDelay);
    document.add("fetype", int(data.dwFishEyeTypeBits));
    document.addDecimal("duration", float(data.dwDuration) / 1000);
    document.addDecimal("fps", data.fFps);
    document.add("livedynbuf", options.bLiveDynamicBuffer);
    document.add("playbackcach", options.bEnablePlaybackCache);
    document.add("precisereq", options.bEnablePreciseRequest);
    document.add("bufcnt", data.dwBufferCount);
    document.addDecimal("buftimelen", float(data.dwBufferTimeLen) / 1000);
    document.addDecimal("bufrate", data.dwDuration ? float(data.dwBufferTimeLen) / float(data.dwDuration) : 0, 2);
    document.addDecimal("staticvidlen", float(data.dwStaticVideoLen) / 1000);
    document.addDecimal("reqdatasize", float(data.llReqDataSize) / 1000);
    document.addDecimal("recvdatasize", float(data.llRecvDataSize) / 1000);
    if (options.dwLogCollectLevel) {
        document.add("flushvidcnt", data.dwFlushVideoCount);
        document.add("flushvidlen", data.dwFlushVideoLen);
        document.add("lostvidcnt", data.dwLostVideoCount);
        document.add("lostvidlen", data.dwLostVideoLen);
    }
    document.add("stoperror", data.dwStopError);
    document.add("stoperrmsg", config->GetErrorText(data.dwStopError));
    document.add("lasterror", data.dwLastError);

    const std::string text = document.finish("errormsg", data.strErrorMsg.load(), StatisticsDocumentSize);
    const std::size_t used = strnlen(buffer, StatisticsBufferSize);
    if (used + text.size() < StatisticsBufferSize)
        std::strcpy(buffer + used, text.c_str());
    VOSK_TRACE("[%s] CLogCollection::GetLogCollectionStopped out pStoppedJason:%s\r\n", Module, text.c_str());
}

} // namespace vosk
