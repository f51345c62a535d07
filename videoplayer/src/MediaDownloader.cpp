/*
 * Adapts the download interface to m_remuxer: C strings become std::string on the way in, and the
 * calls pass straight through on the caller's thread.
 */
#include "videoDownload.h"

namespace {

class MediaDownloader : public IJxDownload
{
public:
    MediaDownloader(const char *userId, const char *macId, const char *deviceId, const char *token)
        : m_remuxer(Copy(userId), Copy(macId), Copy(deviceId), Copy(token))
    {
    }

    int Start(const char *url, const char *path) override { return m_remuxer.Start(Copy(url), Copy(path)); }
    void Stop() override { m_remuxer.Stop(); }
    int GetValue1() override { return m_remuxer.GetValue1(); }
    int GetValue2() override { return m_remuxer.GetValue2(); }
    std::int64_t GetValue3() override { return m_remuxer.GetValue3(); }
    void SetCallback(JxDownloadCallback callback) override { m_remuxer.SetCallback(callback); }

private:
    // Null becomes an empty string, since building a std::string from null is undefined behaviour.
    static std::string Copy(const char *text) { return text ? text : ""; }

    videoDownload m_remuxer;
};

} // namespace

IJxDownload::~IJxDownload() = default;

IJxDownload *IJxDownload::CreateDownloader(const char *userId, const char *macId, const char *deviceId,
                                           const char *token)
try {
    // No pointer is kept here, so the object lives until the caller deletes it.
    return new MediaDownloader(userId, macId, deviceId, token);
} catch (const std::exception &) {
    // A constructor that throws a std::exception gives the caller null instead of an exception.
    return nullptr;
}
