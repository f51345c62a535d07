#include "Datagrams.h"

#include <json/json.h>
#include <openssl/evp.h>

#include <chrono>
#include <ctime>
#include <memory>

namespace {

constexpr int discoveryHours = 8; // ahead of UTC, wherever the cameras are
constexpr std::size_t blockSize = 16;

const unsigned char *bytesOf(const std::string &text)
{
    return reinterpret_cast<const unsigned char *>(text.data());
}

std::string runCipher(const CipherPair &pair, const std::string &input, bool isEncrypting)
{
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> context(EVP_CIPHER_CTX_new(),
                                                                              EVP_CIPHER_CTX_free);
    std::string output(input.size() + blockSize, '\0');
    auto *bytes = reinterpret_cast<unsigned char *>(output.data());
    int length = 0, rest = 0;
    if (pair.key.size() != blockSize || pair.iv.size() != blockSize || !context ||
        EVP_CipherInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, bytesOf(pair.key), bytesOf(pair.iv),
                          isEncrypting) != 1 ||
        EVP_CipherUpdate(context.get(), bytes, &length, bytesOf(input), static_cast<int>(input.size())) != 1 ||
        EVP_CipherFinal_ex(context.get(), bytes + length, &rest) != 1)
        return {};
    output.resize(static_cast<std::size_t>(length + rest));
    return output;
}

std::string quoted(const std::string &text)
{
    Json::StreamWriterBuilder writer;
    writer["emitUTF8"] = true;
    return Json::writeString(writer, text);
}

std::int64_t nowMs()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

std::string timeText(int hoursAheadOfUtc)
{
    const std::time_t time = nowMs() / 1000 + std::int64_t(hoursAheadOfUtc) * 3600;
    std::tm fields{};
    char text[40] = "";
    if (gmtime_r(&time, &fields))
        std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &fields);
    return text;
}

} // namespace

const CipherPair &discoveryPair()
{
    // Never destroyed, since a search may still run while the process exits.
    static const CipherPair &pair = *new CipherPair{"Tq7#wLp2Zx9!Rb4c", "Gh5%Ky8@Nw3&Qz6j"};
    return pair;
}

std::string EncryptDatagram(const CipherPair &pair, const std::string &text)
{
    return runCipher(pair, text, true);
}

std::string DecryptDatagram(const CipherPair &pair, const std::string &datagram)
{
    return runCipher(pair, datagram, false).c_str(); // some cameras send the final zero as well
}

std::string buildRequest(int kind, int hoursAheadOfUtc,
                         const std::vector<std::pair<std::string_view, std::string>> &members)
{
    std::string text =
        "{\n    \"request\": " + std::to_string(kind) + ",\n    \"time\": " + quoted(timeText(hoursAheadOfUtc));
    for (const auto &[name, value] : members)
        text.append(",\n    \"").append(name).append("\": ") += quoted(value);
    return text + "\n}";
}

std::string BuildDiscoveryRequest()
{
    return buildRequest(DeviceReply, discoveryHours, {{"sessionid", std::to_string(nowMs())}, {"version", "2.0"}});
}

Json::Value parseObject(const std::string &text)
try {
    Json::Value value;
    const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    const bool isParsed = reader->parse(text.data(), text.data() + text.size(), &value, nullptr);
    return isParsed && value.isObject() ? value : Json::Value();
} catch (const Json::Exception &) { // nested too deeply
    return {};
}

std::optional<int> kindOf(const Json::Value &reply)
{
    if (!reply.isObject() || !reply["response"].isInt())
        return std::nullopt;
    return reply["response"].asInt();
}

std::string textIn(const Json::Value &object, const char *name)
{
    return object[name].isString() ? object[name].asString() : std::string();
}

int numberIn(const Json::Value &object, const char *name)
{
    return object[name].isInt() ? object[name].asInt() : 0;
}

bool isAccepted(const Json::Value &reply)
{
    return reply.isMember("code") && (reply["code"].isNull() || (reply["code"].isInt() && reply["code"].asInt() == 0));
}
