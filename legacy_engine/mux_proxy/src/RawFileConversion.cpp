/*
 * Converts a raw recording with H.264 video to one MP4 file in two passes. findPauses first reads
 * the headers alone and notes where the time of the pictures jumps; run then reads record by
 * record through one buffer. The video configuration, and an audio configuration if it announces
 * AAC, must come before pictures are taken, and the first entry point opens the writer and starts
 * the clock. From then on placeRecord gives records their time, using the noted jumps. A cancelled
 * conversion discards its file, while a failure after the opening still finishes it.
 */
#include "RawFileConversion.h"

#include "DebugOutput.h"
#include "codecs/ParameterSets.h"

#include <algorithm>

using media::RecordingClock;

namespace {

constexpr uint32_t maxPayloadSize = 307200;
constexpr int32_t shortestJump = 1000;         // between two pictures, in ms
constexpr int32_t longestSoundLead = 10000;    // by which sound may be back before the pictures
constexpr int64_t longestPause = 12 * 3600000; // MP4 can't show a picture for much longer
constexpr size_t maxVideoConfigSize = 2047;
constexpr size_t codecNumbersSize = 8; // in front of both configurations

using FileHandle = std::unique_ptr<std::FILE, int (*)(std::FILE *)>;

bool isAac(uint32_t codec)
{
    // A number not listed here counts as AAC, even an unknown one, and makes the conversion wait
    // for an audio configuration.
    constexpr uint32_t others[] = {0, media::NoCodec, media::G711A, media::G711U, media::G726, media::Opus};
    return std::find(std::begin(others), std::end(others), codec) == std::end(others);
}

} // namespace

RawFileConversion::RawFileConversion(std::string destination, ProgressCallback onProgress)
    : m_destination(std::move(destination))
    , m_onProgress(std::move(onProgress))
    , m_buffer(static_cast<uint8_t *>(MMemAlloc(nullptr, maxPayloadSize)))
{
}

bool RawFileConversion::run(const char *source, const std::function<bool()> &isCancelled)
{
    const FileHandle file(std::fopen(source, "rbe"), std::fclose);
    if (!file || !m_buffer)
        return false;
    // Needs the whole source ahead of the conversion, because sound may return before the picture
    // that shows the jump. It leaves the source rewound.
    findPauses(file.get(), isCancelled);
    Step step = Step::Continue;
    while (step == Step::Continue && !isCancelled())
        step = readRecord(file.get());
    if (!m_writer)
        return false;

    const int error = m_writer->FinishPacker();
    if (error)
        debugOutput("Mp4MuxManager: cannot finish %s, error %d\n", m_destination.c_str(), error);
    // The step is still Continue only if the loop was ended by a cancellation.
    if (step == Step::Continue)
        m_writer->discardFile();
    return step == Step::End && !error && !m_writer->hasLostSamples();
}

RawFileConversion::Step RawFileConversion::readRecord(std::FILE *source)
{
    uint8_t headerBytes[media::RawHeader::byteCount];
    const bool hasHeader = std::fread(headerBytes, sizeof headerBytes, 1, source) == 1;
    const media::RawHeader header = hasHeader ? media::RawHeader::parse(headerBytes) : media::RawHeader();
    // Checked before the payload is read, since the buffer holds no more than this.
    if (header.size > maxPayloadSize) {
        debugOutput("Mp4MuxManager: parse file error\n");
        return Step::Failure;
    }
    // A record cut short at the end is left out and counts as the end of the source; a read error
    // is a failure.
    if (!hasHeader || std::fread(m_buffer.get(), 1, header.size, source) != header.size) {
        debugOutput("Mp4MuxManager: parse finished\n");
        return std::ferror(source) ? Step::Failure : Step::End;
    }
    reportProgress(sizeof headerBytes + header.size);
    return convertRecord(header);
}

void RawFileConversion::reportProgress(size_t byteCount)
{
    m_consumed += byteCount;
    if (m_fileSize == 0)
        return;
    // With 5000000 of 20000000 bytes read this is 25. The size is the one stated in the source, so
    // the result is capped at 100 in case more follows.
    const int percentage = int(std::min<uint64_t>(m_consumed * 100 / m_fileSize, 100));
    if (percentage != m_percentage)
        m_onProgress(percentage);
    m_percentage = percentage;
}

RawFileConversion::Step RawFileConversion::convertRecord(const media::RawHeader &header)
{
    enum { AudioFrame = 1, VideoFrame = 2, AudioConfig = 3, VideoConfig = 4, FileSize = 5 };
    const uint8_t *const payload = m_buffer.get();
    const bool isConfig = header.type == AudioConfig || header.type == VideoConfig;
    // The numbers at the start of these payloads must really have been read: the buffer is reused
    // and would show those of an earlier record.
    if ((isConfig && header.size < codecNumbersSize) || (header.type == FileSize && header.size < 4)) {
        debugOutput("Mp4MuxManager: parse file error\n");
        return Step::Failure;
    }
    const char *failure = nullptr;
    if (header.type == FileSize && !m_hasVideoConfig && m_fileSize == 0) {
        // Taken once, and only ahead of the video configuration. Without this record no progress
        // is reported.
        m_fileSize = media::readLittleEndian32(payload);
        debugOutput("Mp4MuxManager: file size is %u.\n", m_fileSize);
        if (m_fileSize == 0)
            failure = "parse file size error";
    } else if (header.type == VideoConfig && !m_hasVideoConfig && media::readLittleEndian32(payload) != 0) {
        // The first usable video configuration counts, later ones are skipped. The sets follow the
        // two codec numbers: a payload of 48 bytes has 40 bytes of them.
        const media::Bytes config(payload + codecNumbersSize, payload + header.size);
        debugOutput("Mp4MuxManager: video config, size: %u, video codec: %u, audio codec: %u, config size: %zu\n",
                    header.size, media::readLittleEndian32(payload), media::readLittleEndian32(payload + 4),
                    config.size());
        if (config.size() > maxVideoConfigSize)
            failure = "video config data too long";
        else if (!readVideoConfig(config, media::readLittleEndian32(payload + 4)))
            failure = "parse video config error";
    } else if (header.type == AudioConfig && m_awaitsAudioConfig) {
        const media::Bytes config(payload + codecNumbersSize, payload + header.size);
        debugOutput("Mp4MuxManager: audio config, size: %u, config size: %zu\n", header.size, config.size());
        if (!readAudioConfig(config))
            failure = "parse audio config error";
    } else if (header.type == VideoFrame && m_hasVideoConfig && !m_awaitsAudioConfig) {
        // Pictures that come before the needed configurations are skipped, not treated as an
        // error.
        return convertPicture(header);
    } else if (header.type == AudioFrame && m_writer && m_format.audio) {
        // Sound from before the first picture gets a negative start and is left out.
        if (const int64_t start = placeRecord(header); start >= 0)
            m_writer->WriteAudio(payload, header.size, start);
    }
    if (failure)
        debugOutput("Mp4MuxManager: %s\n", failure);
    return failure ? Step::Failure : Step::Continue;
}

bool RawFileConversion::readVideoConfig(const media::Bytes &config, uint32_t audioCodec)
{
    const std::optional<SpsInfo> info = ParseHeader(media::H264, config.data(), config.size());
    if (!info)
        return false;
    m_format.video = *info;
    m_format.parameterSets = config;
    m_hasVideoConfig = true;
    // Holds back the pictures until the audio configuration is there, because the writer needs the
    // complete format when it opens.
    m_awaitsAudioConfig = isAac(audioCodec);
    return true;
}

bool RawFileConversion::readAudioConfig(const media::Bytes &config)
{
    m_format.audio = media::parseAudioConfig(media::Aac, config);
    m_awaitsAudioConfig = false;
    return m_format.audio.has_value();
}

RawFileConversion::Step RawFileConversion::convertPicture(const media::RawHeader &header)
{
    const uint8_t *const picture = m_buffer.get();
    const auto setsOfPicture = [&] { return media::parameterSetsOf(media::H264, {picture, picture + header.size}); };
    // An empty payload stands for a time without change. Parameter sets on their own update the
    // format and the open writer but make no picture.
    if (header.size == 0) {
        passStaticPeriod(header);
    } else if (hasOnlyHeaders(media::H264, picture, header.size)) {
        m_format.parameterSets = completeSets(media::H264, m_format.parameterSets, setsOfPicture());
        if (m_writer)
            m_writer->setParameterSets(m_format.parameterSets);
    } else if (m_writer) {
        m_writer->WriteVideo(picture, header.size, placeRecord(header), header.kind != 0);
    } else {
        debugOutput("Mp4MuxManager: getting first I frame\n");
        // Until an entry point comes, pictures are skipped, and sound too, as there is no writer.
        if (!isEntryPoint(media::H264, picture, header.size))
            return Step::Continue;
        debugOutput("Mp4MuxManager: Init MP4Mux param\n");
        m_writer = TrackWriter::OpenPacker(m_destination, m_format);
        if (!m_writer)
            return Step::Failure;
        debugOutput("Mp4MuxManager: found first I frame and bCopyHdr %d\n", setsOfPicture().empty());
        // The first picture is time 0. The clock must be set here, before placeRecord is called
        // for the records that follow.
        m_clock.emplace(RecordingClock::Packet(header), RecordingClock::LeftOut);
        m_writer->WriteVideo(picture, header.size, 0, header.kind != 0);
    }
    return Step::Continue;
}

// While nothing moves, a camera sends no pictures: the last one is shown on.
void RawFileConversion::passStaticPeriod(const media::RawHeader &header)
{
    constexpr int interval = 1000;
    // Moves the clock on in parts of at most 1000 ms without writing: 2500 ms become parts of
    // 1000, 1000 and 500, at 0, 1000 and 2000. Before the first picture there is no clock and
    // nothing to do.
    for (int elapsed = 0; m_clock && elapsed < header.duration; elapsed += interval) {
        media::RawHeader part = header;
        part.time += uint32_t(elapsed);
        part.duration = uint16_t(std::min(interval, header.duration - elapsed));
        placeRecord(part);
    }
}

// The time of the pictures also jumps ahead when the camera's clock is wrong for a while, or is put right after that.
// Only then it also jumps back by as much.
void RawFileConversion::findPauses(std::FILE *source, const std::function<bool()> &isCancelled)
{
    std::vector<std::pair<uint32_t, int64_t>> jumps; // the new time, and the step
    std::optional<uint32_t> last;
    uint8_t bytes[media::RawHeader::byteCount];
    while (!isCancelled() && std::fread(bytes, sizeof bytes, 1, source) == 1) {
        const media::RawHeader header = media::RawHeader::parse(bytes);
        if (header.size > maxPayloadSize || std::fseek(source, long(header.size), SEEK_CUR) != 0)
            break;
        if (header.type != media::RawHeader::VideoFrame)
            continue;
        // The signed 32-bit difference stays right when the camera's time wraps around: from
        // 4294967000 to 1704 is a step of 2000.
        const int64_t step = last ? int32_t(header.time - *last) : 0;
        if (std::abs(step) > shortestJump)
            jumps.emplace_back(header.time, step);
        // After a static period the next picture is expected at its end, so the period itself
        // doesn't look like a jump.
        last = header.time + (header.size == 0 ? header.duration : 0); // a static period
    }
    std::rewind(source);
    // Each step back belongs to one jump at most, the nearest: the others of that length are pauses. The jump may be
    // longer by the time in which the camera restarted.
    for (size_t i = 0; i < jumps.size() && !isCancelled(); ++i) {
        if (jumps[i].second > 0)
            continue;
        // A step of -60000 allows 6000 here, so it matches jumps ahead of 59001 to 65999 ms.
        const int64_t longestRestart = std::max<int64_t>(shortestJump, -jumps[i].second / 10);
        const auto distance = [&](size_t j) { return std::max(i, j) - std::min(i, j); };
        // Its own index means that no match is found yet. Distance is counted in places in the
        // list, and of two equally near jumps the earlier stays.
        size_t nearest = i;
        for (size_t j = 0; j < jumps.size(); ++j) {
            const int64_t restart = jumps[i].second + jumps[j].second;
            const bool isOpposite = jumps[j].second > 0 && restart > -shortestJump && restart < longestRestart;
            if (isOpposite && (nearest == i || distance(j) < distance(nearest)))
                nearest = j;
        }
        if (nearest != i)
            jumps[nearest].second = 0;
    }
    for (const auto &[time, step] : jumps) {
        // The stored value is how long before the jump sound may already belong after it: 4000 for
        // a step of 4000, 10000 for one of 60000. Matched jumps and pauses over 12 hours get 0,
        // which means no pause. Steps back aren't stored.
        if (step >= 0)
            m_jumps[time] = step <= longestPause ? uint32_t(std::min<int64_t>(step, longestSoundLead)) : 0;
    }
}

// In the units of the track writer. Below 0 for a record from before the first picture.
int64_t RawFileConversion::placeRecord(const media::RawHeader &header)
{
    RecordingClock::Packet packet(header);
    const uint32_t earliest = header.time - shortestJump;
    // Finds the first jump no more than 1000 ms before the record, so records shortly after a jump
    // are still assigned to it.
    auto jump = m_jumps.lower_bound(earliest);
    if (jump == m_jumps.end())
        jump = m_jumps.begin(); // the camera's time wraps around
    // For a jump to 50000 with a lead of 10000, records at 40001 to 51000 are marked. The unsigned
    // difference also holds across the wrap-around.
    packet.followsPause =
        jump != m_jumps.end() && jump->second > 0 && jump->first - earliest < shortestJump + jump->second;
    return m_clock->place(packet).start * TrackWriter::millisecond;
}
