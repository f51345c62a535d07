/*
 * Takes the place of a real player behind IWJ2Player, so that a test can drive the code above it
 * without media. Commands become texts such as "seek 500" in calls, while SetConfig keeps the
 * options by number. A test makes the functions that return result fail by changing that one
 * field. Events go the other way: the code under test registers its callbacks, and the test then
 * fires them, for the status through report.
 */
#pragma once

#include <LegacyPlayer/IWJ2Player.h>

#include <functional>
#include <map>
#include <string>
#include <vector>

// Records what it is asked, and reports what a test tells it to.
class ScriptedPlayer final : public IWJ2Player
{
public:
    explicit ScriptedPlayer(uint32_t playerType) : type(playerType) {}

    int Open(const char *url) override { return note("open " + std::string(url)); }
    int Close() override
    {
        // The hook runs before the call is noted, so while it runs, calls does not yet contain
        // this "close".
        if (onClose)
            onClose();
        return note("close");
    }
    int GetClipInfo(int, WJ2MediaInfo *info) override { return GetVideoInfo(0, info); }
    int GetVideoInfo(int, WJ2MediaInfo *info) override
    {
        *info = {0, 5000, 640, 360};
        return result;
    }
    int SetStatusCallback(StatusCallback callback, void *user) override
    {
        onStatus = callback;
        statusUser = user;
        return 0;
    }
    int SetRecordCallback(RecordCallback callback, void *user) override
    {
        onRecord = callback;
        recordUser = user;
        return 0;
    }
    int StartRecord(const char *path, int) override { return note("record " + std::string(path)); }
    int StopRecord() override { return note("stop recording"); }
    int Play() override { return note("play"); }
    int Pause() override { return note("pause"); }
    int Stop() override { return note("stop"); }
    int Seek(uint32_t time) override { return note("seek " + std::to_string(time)); }
    int SetVolume(int volume) override { return note("volume " + std::to_string(volume)); }
    int GetVolume(int *volume) override
    {
        *volume = 33;
        return result;
    }
    int GetPosition(int *time) override
    {
        *time = 1234;
        return result;
    }
    int Snapshot(const char *path, int, int) override { return note("snapshot " + std::string(path)); }
    int RefreshDisplay() override { return note("refresh"); }

    int SetConfig(uint32_t option, const void *value) override
    {
        // Noted ahead of the null check, so order also lists the options that are answered with 2.
        order.push_back(option);
        const auto *bytes = static_cast<const char *>(value);
        if (!value)
            return 2;
        // Texts are kept up to their terminator. Of the other options sizeof(int) bytes are
        // copied, so value must point to at least that many. For the window and parent options
        // value is not read, and only order shows that they were set.
        if (option == WJ2_OPT_HTTP_HEADERS || option == WJ2_OPT_REQUEST_ID)
            options[option] = bytes;
        else if (option != WJ2_OPT_WINDOW && option != WJ2_OPT_PARENT)
            options[option].assign(bytes, sizeof(int));
        return result;
    }
    int GetConfig(uint32_t option, void *value) override
    {
        // One character is written here, and the rest of the caller's buffer stays as it was. Any
        // other option answers with its own number, so a test can tell which one was asked for.
        if (option == WJ2_STAT_VERSION)
            *static_cast<char *>(value) = '"';
        else
            *static_cast<int *>(value) = int(option);
        return result;
    }

    void report(uint32_t event, int value = 0, int data = 0, uint32_t messageId = 0)
    {
        const WJ2PlayerEvent record{event, value, data, messageId, 640, 360};
        // Called without a check, so SetStatusCallback must have come first. The callback has
        // finished when report returns.
        onStatus(&record, statusUser);
    }
    template <typename T = int>
    T option(uint32_t id)
    {
        T value{};
        // For an option that was never set, options[id] creates an empty text, nothing is copied
        // and T's zero value comes back.
        options[id].copy(reinterpret_cast<char *>(&value), sizeof value);
        return value;
    }

    const uint32_t type;
    int result = 0;
    std::vector<std::string> calls;
    std::vector<uint32_t> order;
    std::map<uint32_t, std::string> options; // texts, and the first four bytes of others
    std::function<void()> onClose;
    StatusCallback onStatus = nullptr;
    RecordCallback onRecord = nullptr;
    void *statusUser = nullptr, *recordUser = nullptr;

private:
    int note(const std::string &call)
    {
        calls.push_back(call);
        return result;
    }
};

// The latest one, null after its release.
extern ScriptedPlayer *scripted;
// The types of the players that were released, and with which type.
extern std::vector<std::pair<uint32_t, uint32_t>> releases;
