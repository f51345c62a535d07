#pragma once

#include <Footage/Mp4Check.h>
#include <Glimmet/IJxPlayer.h>
#include <PlatformOs/Folders.h>
#include <TestScreen/Screen.h>
#include <Testbed/Eventually.h>
#include <Testbed/Service.h>

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

using testbed::eventually;

// What a command prints, with "failed" after it when it fails.
inline std::string outputOf(const std::string &command)
{
    std::string output;
    FILE *pipe = popen((command + " 2>&1").c_str(), "r");
    for (int character; (character = fgetc(pipe)) != EOF;)
        output += char(character);
    return pclose(pipe) == 0 ? output : output + "failed";
}

// A player in a window, and the service with its cameras.
class PlayerTest : public testing::Test
{
protected:
    static constexpr char plainCamera[] = "WW24011107", protectedCamera[] = "WW24014004";

    PlayerTest()
    {
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", file("sound.pcm").c_str(), 1);
        player->RegisterCallback(
            [](int code, void *user) {
                auto *self = static_cast<PlayerTest *>(user);
                const std::lock_guard lock(self->m_mutex);
                self->m_statuses.push_back(code);
            },
            this);
        player->BindWindow(int(window));
    }

    static std::string file(const std::string &name) { return os::writableFolder() + "/" + name; }

    // Clips of 100 frames one after the other, each made with options of its own.
    static std::string joinedClip(const std::string &name, const std::vector<std::string> &options,
                                  size_t headerSize = 0)
    {
        const std::string clip = file(name);
        std::string bytes;
        for (const std::string &each : options) {
            EXPECT_EQ(outputOf("ffmpeg -nostdin -y -v error -f lavfi -i testsrc=s=64x48:d=4 -f lavfi -i "
                               "sine=r=16000:d=4 -c:v libx264 -bf 0 -g 25 -c:a aac -b:a 24k " +
                               each + " " + clip),
                      "");
            std::string part;
            EXPECT_TRUE(os::readFile(clip, part));
            bytes += bytes.empty() ? part : part.substr(headerSize);
        }
        EXPECT_TRUE(os::replaceFile(clip, bytes));
        return clip;
    }

    // The last 100 of 400 frames have earlier times than the others.
    static std::string clipWithClockSetBack(const std::string &name, size_t headerSize = 0)
    {
        const std::string start = "-output_ts_offset ";
        return joinedClip(name, {start + "100", start + "104", start + "108", start + "0"}, headerSize);
    }

    std::string urlOf(const std::string &path)
    {
        return service.url() + "/" + path + "?token=" + service.openSession(path);
    }
    std::string liveUrl(const std::string &camera) { return urlOf("live/" + camera + ".flv"); }

    // Ten seconds from the cloud, as a transport stream.
    std::string recordingUrl(const std::string &camera)
    {
        return service.url() + "/pieces/" + camera +
               "/1700000000.ts?seconds=10&token=" + service.openSession("live/" + camera);
    }

    void identify(const char *camera, const std::string &token)
    {
        player->SetUserInfoAndDevInfo("1", camera, "Cold/store", "computer", token.c_str(), camera == protectedCamera);
    }

    int count(int status)
    {
        const std::lock_guard lock(m_mutex);
        return int(std::count(m_statuses.begin(), m_statuses.end(), status));
    }

    // The clip should have some hundred frames, as the player may have read the first ones before it records.
    void playAndRecord(const std::string &clip, const std::string &video)
    {
        player->StartPlay(clip.c_str(), true, false);
        player->StartRecord(video.c_str());
        player->SetPlaySpeed(4);
    }

    bool reports(int status, int times = 1)
    {
        return eventually([&] { return count(status) >= times; });
    }

    // Whether so many different frames of the footage appear in the window.
    bool showsFrames(int wanted)
    {
        int last = -1;
        return eventually([&] {
            const int number = screen.frameNumber(window);
            wanted -= number >= 0 && std::exchange(last, number) != number;
            return wanted == 0;
        });
    }

    testbed::Service service;
    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 640, 360);

private:
    std::mutex m_mutex; // guards m_statuses
    std::vector<int> m_statuses;

protected:
    const std::unique_ptr<IJxPlayer> player{IJxPlayer::CreatePlayer()};
};
