#pragma once

#include <Ketterby/IWJ2Spliter.h>

#include <gmock/gmock.h>

#include <functional>
#include <string>
#include <vector>

// Uses a parser as a converter to MP4 does, with the same calls in the same order, and keeps what it gets.
class Reader
{
public:
    struct Frame
    {
        std::string data;
        uint32_t time;
        uint32_t span;
        bool isKey;
    };

    // What the parser says before the first frame, and after each change of the codecs.
    struct Description
    {
        size_t firstFrame; // its number
        WJ2ClipInfo clip;
        WJ2VideoInfo video;
        WJ2AudioInfo audio;
        std::string videoData, audioData;
        int64_t startTime;
    };

    Reader();
    ~Reader();

    template <typename Value>
    void set(uint32_t option, const Value &value)
    {
        EXPECT_EQ(parser->SetConfig(option, &value), 0);
    }
    void set(uint32_t option, const std::string &text) { EXPECT_EQ(parser->SetConfig(option, text.c_str()), 0); }
    void setTimeline(std::vector<WJ2TimelineSpan> spans);

    // Opens the address and reads until both tracks have ended, the source has failed or `isEnough` says so.
    // Returns the code of the failure, else 0.
    int read(const std::string &address, std::function<bool()> isEnough = {});
    int readOn(std::function<bool()> isEnough = {});

    IWJ2Spliter *parser = nullptr;
    std::vector<Frame> video, audio;
    std::vector<Description> descriptions;
    std::vector<uint32_t> events;
    std::function<void(uint32_t event)> onEvent;

private:
    void describe();
    bool readTurn();
    int readFrame(bool isVideo, Frame &frame);

    MWJ2MediaSourceController *m_control = nullptr;
    std::vector<uint8_t> m_buffers[2]; // audio, video: made once, as large as the parser says
    bool m_hasEnded[2] = {};
    uint32_t m_lastTime[2] = {};
};
