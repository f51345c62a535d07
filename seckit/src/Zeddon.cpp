#include <Zeddon/Zeddon.h>

#include "KeyManager.h"
#include "Segment.h"
#include "StreamParser.h"

#include <cstring>

using namespace zeddon;

namespace {

constexpr size_t maxIdLength = 256;
constexpr size_t maxExtParamLength = 1024;
constexpr size_t plainPrefixSize = 32;
constexpr int defaultRetryInterval = 60;

bool isValidId(const char *id)
{
    return id && *id && strnlen(id, maxIdLength + 1) <= maxIdLength;
}

// Keeps exceptions inside the library.
template <typename Function>
int guarded(Function function)
{
    try {
        return function();
    } catch (const std::exception &) {
        return ZEDDON_ERR_INTERNAL;
    }
}

template <typename Function>
int withRequest(const char *userId, const char *deviceId, const char *extParam, Function function)
{
    if (!isValidId(userId) || !isValidId(deviceId) ||
        (extParam && strnlen(extParam, maxExtParamLength + 1) > maxExtParamLength))
        return ZEDDON_ERR_PARAM;
    return guarded([&] { return function(KeyRequest{userId, deviceId, extParam ? extParam : ""}); });
}

bool hasStartMarker(const uint8_t *content, size_t size, size_t offset)
{
    return size >= offset + startMarker.size() &&
           std::memcmp(content + offset, startMarker.data(), startMarker.size()) == 0;
}

int writeOutput(zeddon_stream_ctx &parser, FILE *file)
{
    std::string &output = parser.output;
    const bool isWritten = fwrite(output.data(), 1, output.size(), file) == output.size() && fflush(file) == 0;
    output.clear();
    return isWritten ? ZEDDON_OK : ZEDDON_ERR_INTERNAL;
}

} // namespace

int zeddon_init(const char *user_id, const char *iot_dev_id, const char *ext_param)
{
    return withRequest(user_id, iot_dev_id, ext_param,
                       [](const KeyRequest &request) { return KeyManager::instance().fetch(request); });
}

int zeddon_init_async(const char *user_id, const char *iot_dev_id, const char *ext_param, int retry_interval_seconds,
                      int max_attempts)
{
    const std::chrono::seconds interval(retry_interval_seconds > 0 ? retry_interval_seconds : defaultRetryInterval);
    return withRequest(user_id, iot_dev_id, ext_param, [&](const KeyRequest &request) {
        return KeyManager::instance().fetchAsync(request, interval, max_attempts);
    });
}

int zeddon_is_inited(const char *user_id, const char *iot_dev_id, const char *ext_param)
{
    return withRequest(user_id, iot_dev_id, ext_param,
                       [](const KeyRequest &request) { return KeyManager::instance().status(request); });
}

int zeddon_stop_init(const char *user_id, const char *iot_dev_id, const char *ext_param)
{
    return withRequest(user_id, iot_dev_id, ext_param, [](const KeyRequest &request) {
        KeyManager::instance().stop(&request);
        return ZEDDON_OK;
    });
}

int zeddon_stop_all_init()
{
    KeyManager::instance().stop(nullptr);
    return ZEDDON_OK;
}

int pranix_zeddon_release(const char *user_id, const char *iot_dev_id, const char *ext_param)
{
    return withRequest(user_id, iot_dev_id, ext_param, [](const KeyRequest &request) {
        KeyManager::instance().release(&request);
        return ZEDDON_OK;
    });
}

int pranix_zeddon_release_all()
{
    KeyManager::instance().release(nullptr);
    return ZEDDON_OK;
}

int zeddon_release(const char *user_id, const char *iot_dev_id, const char *ext_param)
{
    return pranix_zeddon_release(user_id, iot_dev_id, ext_param);
}

int zeddon_release_all()
{
    return pranix_zeddon_release_all();
}

int zeddon_decrypt(const char *user_id, const char *iot_dev_id, const char *ext_param, unsigned char *content,
                   int content_len, unsigned char *result, int *result_len)
{
    if (!content || content_len < 1 || !result || !result_len)
        return ZEDDON_ERR_PARAM;
    return withRequest(user_id, iot_dev_id, ext_param, [&](const KeyRequest &request) -> int {
        const size_t size = content_len;
        std::memmove(result, content, size);
        *result_len = content_len;
        const size_t prefix = hasStartMarker(content, size, 0) ? 0 : plainPrefixSize;
        if (prefix > 0 && (size <= 40 || !hasStartMarker(content, size, prefix)))
            return ZEDDON_OK;

        size_t plainSize = 0;
        const int code = decryptSegment(request, content + prefix, size - prefix, result + prefix, plainSize);
        *result_len = int(prefix + plainSize);
        return code;
    });
}

int zeddon_decrypt_frame(const char *user_id, const char *iot_dev_id, const char *ext_param,
                         const unsigned char *content, int content_len, unsigned char *result, int *result_len)
{
    if (!content || content_len < 1 || !result || !result_len)
        return ZEDDON_ERR_PARAM;
    return withRequest(user_id, iot_dev_id, ext_param, [&](KeyRequest request) -> int {
        zeddon_stream_ctx parser(std::move(request));
        parser.output.reserve(content_len);
        if (const int code = parser.zeddon_stream_parse(content, content_len); code != ZEDDON_OK)
            return code;
        parser.zeddon_stream_parse_flush();
        std::memcpy(result, parser.output.data(), parser.output.size());
        *result_len = int(parser.output.size());
        return ZEDDON_OK;
    });
}

int zeddon_decrypt_file(const char *user_id, const char *iot_dev_id, const char *ext_param, FILE *read_fp,
                        FILE *write_fp)
{
    if (!read_fp || !write_fp)
        return ZEDDON_ERR_PARAM;
    return withRequest(user_id, iot_dev_id, ext_param, [&](KeyRequest request) {
        auto *const parser = new zeddon_stream_ctx(std::move(request));
        unsigned char block[4096];
        int code = ZEDDON_OK;
        for (size_t size; code == ZEDDON_OK && (size = fread(block, 1, sizeof block, read_fp)) > 0;)
            code = zeddon_decrypt_stream(parser, block, int(size), write_fp);
        if (code == ZEDDON_OK && ferror(read_fp))
            code = ZEDDON_ERR_INTERNAL;
        const int finishCode = zeddon_decrypt_stream_finish(parser, write_fp);
        return code == ZEDDON_OK ? finishCode : code;
    });
}

zeddon_stream_ctx *zeddon_decrypt_stream_start(const char *user_id, const char *iot_dev_id, const char *ext_param)
{
    zeddon_stream_ctx *parser = nullptr;
    withRequest(user_id, iot_dev_id, ext_param, [&](KeyRequest request) {
        parser = new zeddon_stream_ctx(std::move(request));
        return ZEDDON_OK;
    });
    return parser;
}

int zeddon_decrypt_stream(zeddon_stream_ctx *val, const unsigned char *content, int content_len, FILE *write_fd)
{
    if (!val || !content || content_len < 1 || !write_fd)
        return ZEDDON_ERR_PARAM;
    return guarded([&] {
        const int code = val->zeddon_stream_parse(content, content_len);
        return code == ZEDDON_OK ? writeOutput(*val, write_fd) : code;
    });
}

int zeddon_decrypt_stream_finish(zeddon_stream_ctx *val, FILE *write_fd)
{
    const std::unique_ptr<zeddon_stream_ctx> parser(val);
    if (!parser)
        return ZEDDON_ERR_PARAM;
    if (!write_fd)
        return ZEDDON_OK;
    return guarded([&] {
        parser->zeddon_stream_parse_flush();
        const int code = writeOutput(*parser, write_fd);
        return code == ZEDDON_OK && parser->isInsideSegment() ? ZEDDON_ERR_DATA : code;
    });
}
