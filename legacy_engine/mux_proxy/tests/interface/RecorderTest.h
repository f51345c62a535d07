#pragma once

#include <Holvane/Holvane.h>

#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>

#include <gmock/gmock.h>

#include <filesystem>

// A recorder and the camera that feeds it.
class RecorderTest : public testing::Test
{
protected:
    struct Camera
    {
        const footage::Clip *video;
        const footage::Clip *audio; // null without sound
        bool hasAdtsHeaders = false;
        uint32_t toldDuration = 0; // in each packet

        // Delivers what the clips show from `start` on, which the camera calls `cameraTime`.
        void play(const kesh::StreamDataCallback &stream, uint32_t start, uint32_t duration, uint32_t cameraTime) const;
        int configure(const kesh::StreamDataCallback &stream) const;
    };

    RecorderTest()
    {
        std::filesystem::create_directory(folder);
        kesh::KQ_mp4mux_proxy_setlibrary(recorder, folder.c_str());
    }
    ~RecorderTest() override { kesh::KQ_mp4mux_proxy_uninit(recorder); }

    static int push(const kesh::StreamDataCallback &stream, bool isVideo, const std::string &data, bool isKey = false,
                    uint32_t time = 0, uint32_t duration = 0)
    {
        kesh::RecorderCBData packet{
            isVideo, reinterpret_cast<const uint8_t *>(data.data()), uint32_t(data.size()), isKey, time, duration};
        return stream.function(&packet, stream.user);
    }

    // The files in the folder, in order of their names.
    std::vector<std::string> files() const;

    const std::string folder = std::string(getenv("HOME")) + "/recordings";
    void *const recorder = kesh::KQ_mp4mux_proxy_init();
    const kesh::StreamDataCallback stream = *kesh::KQ_mp4mux_proxy_getcb(recorder);
    const footage::Clip &video = footage::video(footage::Scene::Yard);
    const footage::Clip &sound = footage::audio(footage::AudioCodec::Aac);
};

// Every beep begins with its key frame.
void expectSoundInStep(const std::string &file, size_t keyFrameCount);
