/*
 * Drives a parser through its whole life: the constructor creates it, read opens an address,
 * readOn polls the state of the source and takes frames turn by turn, and the destructor closes
 * and releases it. describe has to run before the first turn, because it makes the buffers that
 * readFrame fills and the description that readTurn consults.
 */
#include "Reader.h"

#include <chrono>
#include <thread>

using namespace std::chrono;

Reader::Reader()
{
    EXPECT_EQ(CreateSourceInstance(WJ2_SPLITTER_ID, &parser), 0);
    set(WJ2_CFG_SPLITTER_EVENT_CALLBACK, WJ2SPLITERCALLBACK{this, [](const WJ2SplitterEvent *event, void *user) {
                                                                // The callback keeps the address of this object, so
                                                                // a Reader has to stay where it was made for as long
                                                                // as it has its parser.
                                                                auto &self = *static_cast<Reader *>(user);
                                                                EXPECT_EQ(event->kind, WJ2_EVENT_SPLITTER);
                                                                self.events.push_back(event->value);
                                                                if (self.onEvent)
                                                                    self.onEvent(event->value);
                                                                return 0;
                                                            }});
}

Reader::~Reader()
{
    EXPECT_EQ(parser->Close(), 0);
    EXPECT_EQ(ReleaseSourceInstance(WJ2_SPLITTER_ID, parser), 0);
}

void Reader::setTimeline(std::vector<WJ2TimelineSpan> spans)
{
    // The option takes a flat list with the count first: the spans 0 to 5 and 60 to 65 become 2,
    // 0, 5, 60, 65.
    std::vector<int64_t> list{int64_t(spans.size())};
    for (const WJ2TimelineSpan &span : spans)
        list.insert(list.end(), {span.start, span.end});
    EXPECT_EQ(parser->SetConfig(WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE, list.data()), 0);
}

int Reader::read(const std::string &address, std::function<bool()> isEnough)
{
    // WJ2_ERR_WAITING is no failure: opening goes on, and readOn waits for its outcome.
    if (const int result = parser->Open(address.c_str()); result != 0 && result != WJ2_ERR_WAITING)
        return result;
    return readOn(std::move(isEnough));
}

int Reader::readOn(std::function<bool()> isEnough)
{
    // The 60 seconds count anew for each call.
    for (const auto deadline = steady_clock::now() + 60s; steady_clock::now() < deadline;) {
        if (isEnough && isEnough())
            return 0;
        if (!m_control) {
            if (const int result = parser->GetSourceControl(&m_control); result != 0)
                return result;
        }
        uint32_t state = 0, percent = 0, reserved = 0;
        // readTurn drops the codes of failed reads, so a failure of the source reaches the caller
        // from here.
        if (const int result = m_control->QueryStatus(&state, &percent, &reserved))
            return result;
        if (state >= WJ2_SOURCE_OPENED && descriptions.empty())
            describe();
        if (state < WJ2_SOURCE_STREAMING || state > WJ2_SOURCE_ENDING)
            std::this_thread::sleep_for(2ms);
        else if (readTurn())
            return 0;
    }
    ADD_FAILURE() << "the source does not end, after " << video.size() << " pictures and " << audio.size() << " sounds";
    return -1;
}

void Reader::describe()
{
    const auto dataOf = [this](uint32_t option) {
        WJ2SpecificData data{};
        const int result = parser->GetConfig(option, &data);
        return result == 0 ? std::string(data.data, data.data + data.size) : "";
    };
    Description next{};
    // 0 at first; 120 if the codecs change after 120 stored pictures.
    next.firstFrame = video.size();
    EXPECT_EQ(parser->GetClipInfo(&next.clip), 0);
    for (const bool isVideo : {false, true}) {
        if (!(isVideo ? next.clip.hasVideo : next.clip.hasAudio) || !m_buffers[isVideo].empty())
            continue;
        uint32_t size = 0;
        // A null buffer makes the call report the size to allocate.
        EXPECT_EQ(isVideo ? parser->ReadVideoFrame(nullptr, 0, &size, nullptr, nullptr, nullptr)
                          : parser->ReadAudioFrame(nullptr, 0, &size, nullptr, nullptr),
                  0);
        m_buffers[isVideo].resize(size);
    }
    EXPECT_EQ(parser->GetConfig(WJ2_CFG_SPLITTER_START_TIME, &next.startTime), 0);
    EXPECT_EQ(parser->GetVideoInfo(&next.video), next.clip.hasVideo ? 0 : 5);
    EXPECT_EQ(parser->GetAudioInfo(&next.audio), next.clip.hasAudio ? 0 : 5);
    next.videoData = dataOf(WJ2_CFG_VIDEO_SPECIFIC_DATA);
    next.audioData = dataOf(WJ2_CFG_AUDIO_SPECIFIC_DATA);
    descriptions.push_back(next);
}

int Reader::readFrame(bool isVideo, Frame &frame)
{
    std::vector<uint8_t> &buffer = m_buffers[isVideo];
    uint32_t size = 0;
    int isKey = 0;
    const int result =
        isVideo ? parser->ReadVideoFrame(buffer.data(), buffer.size(), &size, &frame.time, &frame.span, &isKey)
                : parser->ReadAudioFrame(buffer.data(), buffer.size(), &size, &frame.time, &frame.span);
    EXPECT_NE(result, WJ2_ERR_INVALID_PARAM) << "a frame of " << size << " bytes for a buffer of " << buffer.size();
    m_hasEnded[isVideo] |= result == WJ2_ERR_END_OF_DATA;
    if (result == 0) {
        // Times may repeat but must not go back within a track, not even over a change of the
        // codecs.
        EXPECT_GE(frame.time, m_lastTime[isVideo]);
        m_lastTime[isVideo] = frame.time;
        frame.isKey = isKey;
        frame.data.assign(buffer.begin(), buffer.begin() + size);
    }
    return result;
}

// Audio is read until it has caught up with the video. True when both have ended.
bool Reader::readTurn()
{
    // A copy, because describe may append to descriptions below and so move its elements.
    const WJ2ClipInfo clip = descriptions.back().clip;
    Frame frame{};
    if (clip.hasAudio && !m_hasEnded[false]) {
        if (readFrame(false, frame) == 0 && !frame.data.empty())
            audio.push_back(frame);
        // With the video at 80 and the audio at 64, the turn stops here and the next one reads
        // sound again; once that is at 85, the video goes on. Sound that has ended must not hold
        // back a longer video.
        if (m_lastTime[true] > m_lastTime[false] && !m_hasEnded[false])
            return false;
    }
    if (clip.hasVideo && !m_hasEnded[true]) {
        // A change of the codecs comes in place of a picture: it adds a description, and the next
        // turn reads on.
        const int result = readFrame(true, frame);
        if (result == 0)
            video.push_back(frame);
        else if (result == WJ2_ERR_SPLITER_CODEINFO_CHANGED)
            describe();
    }
    return (m_hasEnded[true] || !clip.hasVideo) && (m_hasEnded[false] || !clip.hasAudio);
}
