#pragma once

#include "BoundedQueue.h"
#include "JxPlayerLog.h"
#include "MediaInput.h"

#include <vector>

// A decoded video frame or a block of PCM. With neither, it marks the end of the stream.
struct PlayerFrame
{
    double pts = 0; // seconds
    media::Owned<AVFrame> image;
    std::vector<int16_t> pcm;
};

namespace av_player_sdk::ffmpeg {

// Called while a packet is decoded. OnAudioFrame may block.
class DecoderEvent
{
public:
    virtual void OnVideoFrame(PlayerFrame frame) = 0;
    virtual void OnAudioFrame(PlayerFrame block) = 0;
    virtual void OnVideoStatus(int code) = 0;

protected:
    ~DecoderEvent() = default;
};

// Queues the packets of one stream, and decodes them in software on the thread that calls DecodeNext. The owner closes
// it before destroying it.
class avDecoder
{
public:
    avDecoder(JxPlayerLog &log, DecoderEvent &receiver, const char *name);
    virtual ~avDecoder() = default;

    virtual bool Open(const AVStream &stream);
    void Start(size_t maxPackets);

    // Waits while the queue is full. Null ends the stream. A decoder that does not run drops the packet.
    void PushPacket(Packet packet);
    size_t QueuedPackets() const { return qpkt_.Size(); }
    // By the time stamps, as streams may name a wrong frame rate. For the decoding thread.
    double QueuedSeconds() const { return QueuedPackets() > 0 ? m_newestTime - m_lastPts : 0; }
    void MakeRoom(size_t maxPackets) { qpkt_.MakeRoom(maxPackets); }

    // False when no packet came in time. Afterwards HasEnded() says whether that was the last one.
    bool DecodeNext(std::chrono::milliseconds timeout);
    bool HasEnded() const { return m_hasEnded; }

    // Drops the queued packets and all that follow.
    void ForceConsume() { qpkt_.Close(); }

    // No thread may be decoding any more.
    virtual void Close();

    // Frames or samples per second.
    double GetFrameRate() const { return rate_; }

protected:
    bool WaitForRoom(std::chrono::milliseconds timeout) { return qpkt_.WaitForRoom(timeout); }
    void DropQueuedPackets(AVPacket &next);

    virtual void OnFrame(media::Owned<AVFrame> frame, double pts) = 0;
    virtual void OnDamage() {}
    virtual void OnStarvation() {}
    virtual void OnEnd() {}

    JxPlayerLog &m_log;
    DecoderEvent &event_;
    media::Owned<AVCodecContext> av_dec_ctx_;
    double rate_ = 0;

private:
    void Decode(const AVPacket *packet);

    const char *const m_name;
    double time_base_ = 0;
    double m_lastPts = 0;
    std::atomic<double> m_newestTime{0}; // of the queued packets
    int m_sendFailures = 0;
    Clock::duration m_starvedFor{0};
    bool m_hasEnded = false;
    Interval m_runningLog{7s};
    BoundedQueue<Packet> qpkt_;
};

// Delivers frames in their own size and format; the display scales them. After damage it waits for a key frame.
class VideoDecoder : public avDecoder
{
public:
    VideoDecoder(JxPlayerLog &log, DecoderEvent &receiver) : avDecoder(log, receiver, "video") {}
    bool Open(const AVStream &stream) override;

    // While the decoder is too slow for the stream, this goes on with the newest key frame instead of waiting.
    void PushLivePacket(Packet packet);

private:
    void OnFrame(media::Owned<AVFrame> frame, double pts) override;
    void OnDamage() override { key_wait_ = true; }
    void OnStarvation() override;
    void OnEnd() override;

    bool key_wait_ = false;
    bool m_skipsToKeyFrame = false; // the pushing thread's
};

// Delivers interleaved 16-bit PCM with the rate and channels that the stream had when it was opened.
class AudioDecoder : public avDecoder
{
public:
    struct Format
    {
        int sampleRate = -1;
        int samplesPerBlock = -1;
        int channels = -1;
    };

    AudioDecoder(JxPlayerLog &log, DecoderEvent &receiver) : avDecoder(log, receiver, "audio") {}
    bool Open(const AVStream &stream) override;
    void Close() override;

    // All -1 while it is closed.
    const Format &GetOutputFormat() const { return m_format; }

private:
    void OnFrame(media::Owned<AVFrame> frame, double pts) override;
    bool SetSwr(AVFrame &source);

    Format m_format;
    media::Owned<SwrContext> swr_ctx_;
    std::tuple<int, int, int> m_sourceFormat; // sample format, rate, channels
};

} // namespace av_player_sdk::ffmpeg
