/*
 * Records a live stream of packets as MP4 files. StreamDataCb takes the mutex and passes a packet
 * to takePacket, which chooses the step by m_stage: first the video parameter sets, then the audio
 * configuration if there is sound, then media. While a recording is requested, CheckStreamData
 * opens a file at a picture from which decoding can begin and writes what follows; a stop or
 * another picture size finishes that file. Packets are refused until the audio type is set, and no
 * file begins without a location. ConvertRawFile works beside this, sharing the callback but not
 * the recording's state.
 */
#include "Mp4MuxManager.h"

#include "DebugOutput.h"
#include "RawFileConversion.h"
#include "codecs/AdtsHeader.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

using kesh::RecorderCBData;
using media::RecordingClock;

namespace {

constexpr size_t VIDEO_CFG_MAX_LEN = 2048;

// NoParameterSets goes with the Rejected stage, which is final. NoEncoder and NoStartCode leave
// the stage as it was, so the next packet gets the same step again. NotRecordable occurs with
// both.
enum Result { Taken = 0, NoEncoder = 1, NotRecordable = 2, NoParameterSets = 17, NoStartCode = -1 };

media::Bytes bytesOf(const RecorderCBData &packet)
{
    return {packet.pFrameBuf, packet.pFrameBuf + packet.dwFrameBufSize};
}

RecordingClock::Packet timesOf(const RecorderCBData &packet)
{
    return {packet.bVideo != 0, packet.bSync != 0, packet.dwTimeStamp, packet.dwDuration};
}

// By the first parameter set in the packet.
uint32_t findVideoCodec(const RecorderCBData &packet)
{
    for (const media::NalUnit &unit : media::splitNalUnits(packet.pFrameBuf, packet.dwFrameBufSize)) {
        if (unit.isParameterSet(media::H264))
            return media::H264;
        if (unit.isParameterSet(media::Hevc))
            return media::Hevc;
    }
    return media::NoCodec;
}

const char *nameOf(uint32_t videoCodec)
{
    return videoCodec == media::Hevc ? "H.265" : "H.264";
}

void traceVideoConfig(const char *function, uint32_t codec, const SpsInfo &info)
{
    constexpr int unknownBitRate = 0;
    debugOutput("[HOLVANE] Mp4MuxManager::%s %s get video config, width:%d, height:%d, bitr:%d, interval:%lld\n",
                function, nameOf(codec), info.width, info.height, unknownBitRate, (long long)info.frameInterval);
}

} // namespace

Mp4MuxManager::Mp4MuxManager()
{
    debugOutput("[HOLVANE] Mp4MuxManager::Mp4MuxManager constructed.\n");
}

Mp4MuxManager::~Mp4MuxManager()
{
    close();
    debugOutput("[HOLVANE] Mp4MuxManager::~Mp4MuxManager released.\n");
}

void Mp4MuxManager::close()
{
    // Set before the stop: a start that gets the mutex first is undone by the stop, and one that
    // gets it later sees the flag and stays without effect. A running conversion also polls this
    // flag.
    m_isClosed = true;
    StopRecordViaCb();
}

void Mp4MuxManager::SetAudioVideoType(int audioType, int videoType)
{
    const std::lock_guard lock(m_mutex);
    // StreamDataCb refuses packets until this has a value. The video type is merely traced, as the
    // codec is found from the first packet.
    m_audioType = audioType;
    debugOutput("Mp4MuxManager: SetAudioVideoType, audio type=%d, video type=%d.\n", audioType, videoType);
}

void Mp4MuxManager::SetCallback(kesh::MP4MUXCBPROC function, void *user)
{
    const std::lock_guard lock(m_mutex);
    debugOutput("Mp4MuxManager: SetCallback MP4MUXCBPROC %p\n", reinterpret_cast<void *>(function));
    // A null function leaves the former callback in place.
    if (function)
        m_progress = {function, user};
}

bool Mp4MuxManager::SetMp4Library(const char *location)
{
    if (!location || !*location || std::strlen(location) > maxPathSize)
        return false;
    const std::lock_guard lock(m_mutex);
    // Read when the next file begins; a file being written keeps its path. It may name a folder or
    // a file, which chooseFile tells apart.
    m_location = location;
    debugOutput("Mp4MuxManager: SetMp4Library %s...\n", location);
    return true;
}

void Mp4MuxManager::StartRecordViaCb()
{
    const std::lock_guard lock(m_mutex);
    // Opens nothing yet: the file begins with the next suitable picture. After close() a start is
    // ignored.
    m_isRequested = !m_isClosed;
    debugOutput("[HOLVANE] Mp4MuxManager::StartRecordViaCb m_bGotAVConfig=%d m_nCbIndex=%d m_lastAudioTime=%u "
                "m_lastVideoTime=%u\n",
                m_audioType.has_value(), int(m_stage), m_lastAudioTime, m_lastVideoTime);
}

const char *Mp4MuxManager::StopRecordViaCb()
{
    const std::lock_guard lock(m_mutex);
    m_isRequested = false;
    // The stage and both configurations stay, so another recording can begin in the middle of the
    // stream without new configuration packets.
    m_fileNumber = 1;
    const std::string file = finishFile();
    // The text and its terminator fit, since startFile opens no writer for a path longer than
    // maxPathSize.
    file.copy(m_stoppedFile, maxPathSize);
    m_stoppedFile[file.size()] = '\0';
    return m_stoppedFile;
}

// Empty when there is no file or it cannot be played.
std::string Mp4MuxManager::finishFile()
{
    debugOutput("[HOLVANE] Mp4MuxManager::StopRecordViaCb m_pMFPacker:%p\n", static_cast<void *>(m_writer.get()));
    if (!m_writer)
        return {};
    const int error = m_writer->FinishPacker();
    // Released also after an error, so that the next suitable picture can begin a new file. m_file
    // keeps the path for the messages and the result.
    m_writer.reset();
    if (error)
        debugOutput("[HOLVANE] Mp4MuxManager::StopRecordViaCb error %d, incomplete file: %s\n", error, m_file.c_str());
    else
        debugOutput("[HOLVANE] Mp4MuxManager::StopRecordViaCb file path: %s\n", m_file.c_str());
    return error ? "" : m_file;
}

int Mp4MuxManager::StreamDataCb(const RecorderCBData &packet)
{
    // Without a buffer the length becomes 0, so that the steps which form a range from pointer and
    // length get an empty one.
    RecorderCBData checked = packet;
    if (!packet.pFrameBuf)
        checked.dwFrameBufSize = 0;
    std::optional<int64_t> recorded;
    Progress progress;
    int result = 0;
    {
        const std::lock_guard lock(m_mutex);
        if (!m_audioType || packet.dwFrameBufSize > INT32_MAX)
            return NotRecordable;
        (packet.bVideo ? m_lastVideoTime : m_lastAudioTime) = packet.dwTimeStamp;
        result = takePacket(checked, recorded);
        // Copied under the lock but called after it is released: the callback may call this object
        // again, which would otherwise lock the same mutex twice.
        progress = m_progress;
    }
    // Has a value after a picture that was added to an open file. The picture that opens a file
    // reports nothing.
    if (recorded && progress.function)
        progress.function(int(*recorded), progress.user);
    return result;
}

int Mp4MuxManager::takePacket(const RecorderCBData &packet, std::optional<int64_t> &recorded)
{
    // Parameter sets sent on their own are handled before the stages. In SecondPacket they would
    // otherwise pass for a picture, and the stream would be taken as one without sound.
    if (packet.bVideo && (m_stage == Stage::SecondPacket || m_stage == Stage::Media) &&
        hasOnlyHeaders(m_videoCodec, packet.pFrameBuf, packet.dwFrameBufSize)) {
        const media::Bytes sets = media::parameterSetsOf(m_videoCodec, bytesOf(packet));
        refreshVideoConfig(sets);
        // Tested after the refresh, which finishes the file when the picture size changes. The
        // writer gets the completed sets, not just those of this packet.
        if (m_writer && !sets.empty())
            m_writer->setParameterSets(m_parameterSets);
        return Taken;
    }
    switch (m_stage) {
    case Stage::FirstPacket:
        return takeVideoConfig(packet);
    case Stage::SecondPacket:
        return takeAudioConfig(packet, recorded);
    case Stage::Media:
        return CheckStreamData(packet, recorded);
    default:
        return NotRecordable;
    }
}

int Mp4MuxManager::reject(int result, const std::string &reason)
{
    // No step leads out of this stage: later packets get NotRecordable for as long as the object
    // lives.
    m_stage = Stage::Rejected;
    debugOutput("[HOLVANE] Mp4MuxManager::StreamDataCb %s\n", reason.c_str());
    return result;
}

int Mp4MuxManager::takeVideoConfig(const RecorderCBData &packet)
{
    debugOutput("[HOLVANE] Mp4MuxManager::StreamDataCb bSync:%d, bVideo:%d, size:%u, m_nCbIndex:%d\n", packet.bSync,
                packet.bVideo, packet.dwFrameBufSize, int(m_stage));
    // Sought before the kind of packet is checked, so a first packet of sound without parameter
    // sets ends with NoParameterSets.
    m_videoCodec = findVideoCodec(packet);
    if (m_videoCodec == media::NoCodec)
        return reject(NoParameterSets, "get video type failed!");
    const bool isHevc = m_videoCodec == media::Hevc;
    debugOutput(
        "[HOLVANE] Mp4MuxManager::StreamDataCb get 1st callback, bVideo:%d, size:%u, videoType:%d, audioType:%d\n",
        packet.bVideo, packet.dwFrameBufSize, isHevc ? kesh::MP4MUX_VIDEO_H265 : kesh::MP4MUX_VIDEO_H264, *m_audioType);
    if (!packet.bVideo || packet.dwFrameBufSize > VIDEO_CFG_MAX_LEN)
        return reject(NotRecordable, "cannot get video config 2");

    // Replaces the sets of an earlier failed try instead of adding to them: one packet has to
    // bring all that ParseHeader needs.
    m_parameterSets = media::parameterSetsOf(m_videoCodec, bytesOf(packet));
    const std::optional<SpsInfo> info = ParseHeader(m_videoCodec, m_parameterSets.data(), m_parameterSets.size());
    if (!info) {
        debugOutput("[HOLVANE] Mp4MuxManager::StreamDataCb %s\n",
                    isHevc ? "cannot get H.265 video config" : "H.264 ParseHeader failed!");
        return NotRecordable; // the next packet may bring them
    }
    m_video = *info;
    m_stage = Stage::SecondPacket;
    traceVideoConfig("StreamDataCb", m_videoCodec, m_video);
    return Taken;
}

int Mp4MuxManager::takeAudioConfig(const RecorderCBData &packet, std::optional<int64_t> &recorded)
{
    debugOutput("[HOLVANE] Mp4MuxManager::StreamDataCb get 2nd callback\n");
    // A picture in second place means a stream without sound. It is media already, so it goes on
    // to CheckStreamData, or a key frame would be lost here. The reset drops a configuration left
    // by a try whose transcoder could not be created.
    if (packet.bVideo) {
        m_audio.reset();
        m_stage = Stage::Media;
        return CheckStreamData(packet, recorded);
    }
    const bool isAac = m_audioType == kesh::MP4MUX_AUDIO_AAC;
    if (!isAac && m_audioType != kesh::MP4MUX_AUDIO_G711A)
        return reject(NotRecordable, "invalid audio type:" + std::to_string(*m_audioType) + ".");

    // AAC may come with an ADTS header, from which the configuration is taken; otherwise the
    // packet itself is the configuration.
    const std::optional<AdtsHeader> header =
        isAac ? ReadAdtsHeader(packet.pFrameBuf, packet.dwFrameBufSize) : std::nullopt;
    // Read as an AAC configuration for G.711 too, because that sound is encoded to AAC; its rate
    // and channels set up the transcoder.
    m_audio = media::parseAudioConfig(media::Aac, header ? header->config : bytesOf(packet));
    if (!m_audio)
        return reject(NotRecordable, header  ? "cannot get adts config"
                                     : isAac ? "cannot get audio config"
                                             : "cannot get audio config 2");
    // The two bytes hold 5 bits of object type, 4 of sample rate index and 4 of channels. For 0x12
    // 0x10 that gives 2, 4 and 2: AAC LC, 44100 Hz, stereo.
    if (header)
        debugOutput("ADTS: m_AudioObjectType:%d sample index:%d, channel index:%d\n", header->config[0] >> 3,
                    (header->config[0] & 7) << 1 | header->config[1] >> 7, header->config[1] >> 3 & 15);
    if (!isAac) {
        debugOutput("[HOLVANE] Mp4MuxManager::StreamDataCb create g711 decoder\n");
        debugOutput("[HOLVANE] Mp4MuxManager::StreamDataCb create aac encoder\n");
        m_transcoder = G711Transcoder::create(media::G711A, m_audio->sampleRate, m_audio->channels);
        if (!m_transcoder) {
            debugOutput("[HOLVANE] Mp4MuxManager::StreamDataCb aac init failed!\n");
            // The stage is still SecondPacket, so the next packet of sound is again read as a
            // configuration.
            return NoEncoder;
        }
    }
    m_stage = Stage::Media;
    debugOutput("[HOLVANE] Mp4MuxManager::StreamDataCb get audio config, stType:%d, channum:%d, sample:%d, bits:%d\n",
                *m_audioType, m_audio->channels, m_audio->sampleRate, 16);
    // A packet with an ADTS header also carries sound and must be handled as media; a bare
    // configuration has done its work.
    return header ? CheckStreamData(packet, recorded) : Taken;
}

int Mp4MuxManager::CheckStreamData(const RecorderCBData &packet, std::optional<int64_t> &recorded)
{
    // Packets between recordings are dropped here, after the stages have learned the
    // configurations.
    if (!m_isRequested)
        return Taken;
    if (!packet.bVideo) {
        takeSound(packet);
        return Taken;
    }
    if (packet.bSync) {
        // A key frame must begin with a start code. One without is refused before it can change
        // the parameter sets or reach the file.
        const int prefixLength = startCodeLength(packet.pFrameBuf, packet.dwFrameBufSize);
        if (!prefixLength)
            return NoStartCode;
        debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData startcodeprefix_len:%d\n", prefixLength);
        // Must come before the writer is tested: with another picture size this finishes the file
        // and clears m_writer, and the same key frame then opens the next one below.
        refreshVideoConfig(media::parameterSetsOf(m_videoCodec, bytesOf(packet)));
    }
    if (m_writer) {
        // The clock turns the camera's time into a place in the file, in milliseconds; the writer
        // takes its own units. The end of the picture is the length reported to the callback.
        const RecordingClock::Place place = m_clock->place(timesOf(packet));
        m_writer->WriteVideo(packet.pFrameBuf, packet.dwFrameBufSize, place.start * TrackWriter::millisecond,
                             packet.bSync);
        recorded = place.end;
    } else if (!m_location.empty()) {
        // Pictures that need earlier ones can't begin a file, so they are dropped until an entry
        // point comes.
        if (isEntryPoint(m_videoCodec, packet.pFrameBuf, packet.dwFrameBufSize))
            startFile(packet);
        else if (m_videoCodec == media::Hevc)
            debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData not find H.265 IDR!\n");
    }
    return Taken;
}

// A file has pictures of one size: another size begins a new one.
void Mp4MuxManager::refreshVideoConfig(const media::Bytes &parameterSets)
{
    if (parameterSets.empty())
        return;
    // The packet may bring a part of the sets, so the rest is taken from those known. If the
    // result can't be parsed, the old sets and size stay in force.
    const media::Bytes all = completeSets(m_videoCodec, m_parameterSets, parameterSets);
    const std::optional<SpsInfo> info = ParseHeader(m_videoCodec, all.data(), all.size());
    if (!info) {
        debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData %s cannot get video config, because ParseHeader "
                    "failed!\n",
                    nameOf(m_videoCodec));
        return;
    }
    traceVideoConfig("CheckStreamData", m_videoCodec, *info);
    m_parameterSets = all;
    // Without an open file a new size is just taken over. With one, the file is finished and the
    // number raised, so that the next file of this recording gets another name.
    if (m_writer && (info->width != m_video.width || info->height != m_video.height)) {
        debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData m_dwPreviousWidth = %d, m_dwPreviousHeight = %d, "
                    "m_VParam.dwWidth = %d, m_VParam.dwHeight = %d\n",
                    m_video.width, m_video.height, info->width, info->height);
        debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData change resolution happened!!!\n");
        const std::string file = finishFile();
        if (!file.empty())
            debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData stop record success, and file path is: %s\n",
                        file.c_str());
        ++m_fileNumber;
    }
    m_video = *info;
}

void Mp4MuxManager::startFile(const RecorderCBData &picture)
{
    bool isCreated = false;
    m_file = chooseFile(isCreated);
    // Nothing was created for such a path, and each later entry point comes here again.
    if (m_file.size() > maxPathSize) {
        debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData path too long: %s\n", m_file.c_str());
        return;
    }
    m_writer = TrackWriter::OpenPacker(m_file, {m_videoCodec, m_video, m_parameterSets, m_audio});
    if (!m_writer) { // the next key frame tries again
        // Removes the empty file that chooseFile made to reserve the name. A file that was there
        // before is left alone.
        if (isCreated)
            std::remove(m_file.c_str());
        return;
    }
    traceStart(picture);
    // This picture is time 0 of the file, against which later pictures and sound are placed. With
    // the last audio start at 0 as well, writeSound drops sound from before it.
    m_clock.emplace(timesOf(picture), RecordingClock::LeftOut);
    m_lastAudioStart = 0;
    m_writer->WriteVideo(picture.pFrameBuf, picture.dwFrameBufSize, 0, picture.bSync);
}

void Mp4MuxManager::traceStart(const RecorderCBData &picture) const
{
    const bool hasHeader = !media::parameterSetsOf(m_videoCodec, bytesOf(picture)).empty();
    const bool isHevc = m_videoCodec == media::Hevc;
    if (isHevc)
        debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData H.265 bFoundIDR:%d, bFoundHdr=%d!\n", 1, hasHeader);
    else
        debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData record mp4 with H.264 started, found first I frame and "
                    "bCopyHdr %d, starttime=%u\n",
                    !hasHeader, picture.dwTimeStamp);
    debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData record mp4 with %s path is %s, firstvideotime:%u\n",
                isHevc ? "H.265 file" : "H.264", m_file.c_str(), picture.dwTimeStamp);
}

// `isCreated` tells whether the file is there now, and was not before.
std::string Mp4MuxManager::chooseFile(bool &isCreated) const
{
    namespace fs = std::filesystem;
    std::error_code ignored;
    const fs::path location = m_location;
    // An error counts as "not a folder", so a path that doesn't exist yet is used as the file
    // itself. isCreated then stays false, and startFile won't remove that file.
    if (!fs::is_directory(location, ignored)) {
        fs::path file = location;
        // The first file keeps the given name; after a change of size clip.mp4 is followed by
        // clip_2.mp4.
        if (m_fileNumber > 1)
            file.replace_filename(location.stem().string() + "_" + std::to_string(m_fileNumber) +
                                  location.extension().string());
        return file;
    }

    using namespace std::chrono;
    auto now = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    // The name is made of the time in microseconds, the file number and the picture height, as in
    // <time>_1_1080p.mp4. If it is taken, the time is raised by one until a name is free.
    for (;; ++now) {
        const std::string file = m_location + "/" + std::to_string(now) + "_" + std::to_string(m_fileNumber) + "_" +
                                 std::to_string(m_video.height) + "p.mp4";
        // Returned before anything is created; startFile refuses it by the same limit.
        if (file.size() > maxPathSize)
            return file;
        // Recorders that share a folder must not take the same name.
        const int descriptor = ::open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        isCreated = descriptor >= 0;
        if (isCreated)
            ::close(descriptor);
        // An error other than a taken name would recur with the next number, so the path is
        // returned uncreated and opening it decides.
        if (isCreated || errno != EEXIST)
            return file;
    }
}

void Mp4MuxManager::takeSound(const RecorderCBData &packet)
{
    if (!m_audio)
        return;
    // G.711 goes through the encoder also before the first picture, so that it is ready then.
    std::vector<G711Transcoder::Frame> frames;
    if (m_transcoder)
        frames = m_transcoder->transcode(packet.pFrameBuf, packet.dwFrameBufSize);
    // Frames encoded before the file exists are dropped here. The clock is set together with the
    // writer, so it can be used from here on.
    if (!m_writer)
        return;
    const int64_t start = m_clock->place(timesOf(packet)).start;
    if (!m_transcoder)
        writeSound(packet.pFrameBuf, packet.dwFrameBufSize, start, packet.dwTimeStamp);
    // A frame begins earlier than the packet that completed it, by its delay: a packet at 1000 ms
    // and a delay of 64 put it at 936.
    for (const G711Transcoder::Frame &frame : frames)
        writeSound(frame.data.data(), frame.data.size(), start - frame.delay, packet.dwTimeStamp);
}

void Mp4MuxManager::writeSound(const uint8_t *data, size_t size, int64_t start, uint32_t cameraTime)
{
    // Sound must not go back in time, though equal starts pass. With the last start at 500, sound
    // at 480 is dropped with a trace; below 0 it is from before the first picture and dropped
    // silently.
    if (start < m_lastAudioStart) {
        if (start >= 0)
            debugOutput("[HOLVANE] Mp4MuxManager::CheckStreamData drop audio pkt, starttime=%u(%u),last=%u\n",
                        cameraTime, unsigned(start), unsigned(m_lastAudioStart));
        return;
    }
    m_lastAudioStart = start;
    m_writer->WriteAudio(data, size, start * TrackWriter::millisecond);
}

bool Mp4MuxManager::ConvertRawFile(const char *source, const char *destination)
{
    // A cancellation from before this call is forgotten; a close() is not, as its flag is never
    // cleared.
    m_isCancelled = false;
    for (const char *path : {source, destination}) {
        if (!path || !*path || std::strlen(path) > maxPathSize)
            return false;
    }
    std::error_code ignored;
    // Writing would destroy a source that is also the destination, even under another name or
    // through a link. If the destination doesn't exist, the error is ignored and the conversion
    // goes on.
    if (std::filesystem::equivalent(source, destination, ignored))
        return false;
    // The callback is fetched anew for each report, so SetCallback works during a conversion. The
    // mutex isn't held while converting, so recording can go on meanwhile.
    const auto onProgress = [this](int percentage) {
        Progress progress;
        {
            const std::lock_guard lock(m_mutex);
            progress = m_progress;
        }
        if (progress.function)
            progress.function(percentage, progress.user);
    };
    RawFileConversion conversion(destination, onProgress);
    return conversion.run(source, [this] { return m_isCancelled || m_isClosed; });
}
