/*
 * A thread of its own fetches the current address as a stream, as recordings or as a file, and
 * pushes the samples into the frame queue that readers empty. Two loops drive it: Run makes one
 * pass for the start and one for each later seek, and within a pass fetch goes on from an address
 * to the one that the host names next. Feeds call back into this object for waiting, cancelling
 * and delivery, and those calls also carry buffering events to the host. The address has no lock,
 * so open sets it before the thread starts, and afterwards the thread alone changes it.
 */
#include "Source.h"

#include "RemoteFiles.h"

#include <Ardley/Results.h>
#include <Onnery/Trace.h>
#include <PlatformMedia/FileDemuxer.h>
#include <SourceFeeds/CloudFeed.h>
#include <SourceFeeds/RecordFeed.h>
#include <StreamHandle/HandleStream.h>

#include <algorithm>
#include <cstring>
#include <numeric>
#include <strings.h>
#include <unistd.h>

namespace ketterby {

using namespace std::chrono;
using feeds::TimeRange;

namespace {

constexpr char cloudScheme[] = "ipcamera://", fileScheme[] = "file://";

constexpr seconds maxReadAhead{120}; // more than a static period, whose sound follows it
constexpr size_t unknownFrameSize = 4 << 20;
constexpr size_t startCodes = 4096; // what a frame can grow by when its length fields become start codes

// How long a host has to name the next address: when recordings are missing, and when the timeline is complete.
constexpr seconds longNoticePeriod{5};
constexpr milliseconds shortNoticePeriod{700};
constexpr milliseconds pollInterval{50};
constexpr int64_t endTolerance = 1000; // recordings end with a whole frame

bool hasScheme(const std::string &address, const char *scheme)
{
    // Compares no more characters than the scheme has, ignoring case. A shorter address differs at
    // its terminating null.
    return strncasecmp(address.c_str(), scheme, std::strlen(scheme)) == 0;
}

bool isRemoteFile(const std::string &address)
{
    return hasScheme(address, "http://") || hasScheme(address, "https://");
}

bool isKnown(const std::string &address)
{
    return address.find("://") == std::string::npos || hasScheme(address, cloudScheme) ||
           hasScheme(address, fileScheme) || isRemoteFile(address);
}

bool isKnownCodec(uint32_t codec)
{
    constexpr uint32_t codecs[] = {WJ2_CODEC_H264,  WJ2_CODEC_HEVC, WJ2_CODEC_AAC, WJ2_CODEC_G711A,
                                   WJ2_CODEC_G711U, WJ2_CODEC_G726, WJ2_CODEC_PCM};
    return std::find(std::begin(codecs), std::end(codecs), codec) != std::end(codecs);
}

// Null for a codec that callers of the parser do not know.
FormatPointer knownFormat(const FormatPointer &format)
{
    return format && isKnownCodec(format->codec) ? format : nullptr;
}

uint32_t durationOf(const std::vector<TimeRange> &timeline)
{
    const auto add = [](int64_t sum, const TimeRange &range) {
        // A range without an end adds nothing: {1000, 3000} and an open range give 2000.
        return sum + (range.hasEnd() ? range.end - range.start : 0);
    };
    // Summed in 64 bits and capped before the cast, so a huge timeline cannot wrap to a small
    // duration.
    return uint32_t(std::min<int64_t>(std::accumulate(timeline.begin(), timeline.end(), int64_t(0), add), INT32_MAX));
}

// What is left of a timeline after this time.
std::vector<TimeRange> rangesAfter(const std::vector<TimeRange> &timeline, int64_t utc)
{
    std::vector<TimeRange> ranges;
    for (const TimeRange &range : timeline) {
        // With utc at 5000, {0, 6000} is dropped because no more than the tolerance is left of it,
        // while {0, 6001} becomes {5000, 6001}. A range that starts at or after utc stays, however
        // short it is.
        if (range.start >= utc || !range.hasEnd() || range.end > utc + endTolerance)
            ranges.push_back({std::max(range.start, utc), range.end});
    }
    return ranges;
}

// What callers of the parser know, for what a feed has returned.
int toParserResult(int result, bool hasBegun)
{
    // Codes from 400 to 699 reach the caller unchanged.
    if (result >= 400 && result < 700)
        return result;
    switch (result) {
    case vosk::VERR_NONE:
        return WJ2_ERR_NONE;
    case vosk::VERR_NO_MEMORY:
        return WJ2_ERR_NO_MEMORY;
    case vosk::VERR_NETWORK_CONNECT:
        // A failed connection means that opening failed only while no tracks are known. Once
        // playback has begun, the same code is reported as an unknown error.
        return hasBegun ? WJ2_ERR_UNKNOWN : WJ2_ERR_OPEN_FAILED;
    case vosk::VERR_RECV_TIMEOUT:
    case vosk::VERR_SOURCE_OPEN_FAILED:
    case vosk::VERR_DATA_FORMAT:
    case WJ2_ERR_UNKNOWN_FORMAT:
        return result;
    default:
        return WJ2_ERR_UNKNOWN;
    }
}

} // namespace

int Source::open(const std::string &address)
{
    if (!setAddress(address))
        return WJ2_ERR_OPEN_FAILED;
    if (!Create() || !Resume())
        return WJ2_ERR_NO_MEMORY;
    // A stream is open by now. Any other address is opened on the thread, so its outcome is not
    // known yet.
    return m_stream ? WJ2_ERR_NONE : WJ2_ERR_WAITING;
}

void Source::close()
{
    // The thread does its waiting in the queue (waitForSeek, waitForRoom, sleep), so the queue is
    // stopped first to let Run come to its end before Stop.
    m_frames.stop();
    Stop();
}

bool Source::setAddress(const std::string &address)
{
    m_address = address;
    // Each address gets its own near-end event and its own notice period.
    m_nearEndTime.reset();
    m_stream = HandleStream::handles(address) ? HandleStream::open(address) : nullptr;
    // A handle address that could not be opened leaves m_stream null and is then judged by its
    // scheme like any other.
    return m_stream || isKnown(address);
}

int Source::Run()
{
    // After a fetch has ended or failed, the thread stays in waitForSeek, so a seek can start the
    // address again. No value from there ends the thread.
    for (std::optional<int64_t> start = 0; start; start = m_frames.waitForSeek()) {
        const int fetched = fetch(*start);
        const int result = toParserResult(fetched, m_frames.tracks().has_value());
        // An interrupted fetch may return an error that means nothing, so it is not logged.
        if (result != WJ2_ERR_NONE && !isCancelled())
            log("failed with " + std::to_string(result));
        m_frames.finish(result);
        // No feed polls at this point, so a buffering change made by finish is reported here.
        reportBuffering();
    }
    return 0;
}

int Source::fetch(int64_t start)
{
    // The start belongs to the address that was current when the seek came. Those that follow it
    // begin at 0.
    for (;; start = 0) {
        const int result = m_stream                            ? fetchStream()
                           : hasScheme(m_address, cloudScheme) ? fetchRecordings(start)
                                                               : fetchFile(start);
        // Only a regular end leads on to the next address. An error or an interruption goes back
        // to Run.
        if (result != vosk::VERR_NONE || isCancelled())
            return result;
        const std::string next = awaitNextAddress();
        if (next.empty())
            return vosk::VERR_NONE;
        if (!setAddress(next))
            return vosk::VERR_SOURCE_OPEN_FAILED;
    }
}

int Source::fetchStream()
{
    const std::vector<TimeRange> timeline = m_settings.timeline();
    // The feed gets one range over the whole timeline, gaps included, while the duration leaves
    // them out: {0, 1000} and {5000, 6000} give a range of 0 to 6000 and a duration of 2000.
    const TimeRange range = timeline.empty() ? TimeRange() : TimeRange{timeline.front().start, timeline.back().end};
    m_frames.beginFeed({true, true, durationOf(timeline)});
    return feeds::RecordFeed(m_stream, range).run(*this);
}

int Source::fetchRecordings(int64_t start)
{
    const std::optional<feeds::CloudAccess> access =
        feeds::CloudAccess::parse(m_address.substr(std::strlen(cloudScheme)));
    const std::vector<TimeRange> timeline = m_settings.timeline();
    if (!access || timeline.empty())
        return vosk::VERR_SOURCE_OPEN_FAILED;

    // A start counts from the reader's zero, so it is added to startUtc: 70000 and 3000 go on at
    // 73000. A start of 0 goes on where the queue's content ends. If nothing is left, the loop
    // below does not run and the fetch ends regularly.
    const std::vector<TimeRange> ranges =
        rangesAfter(timeline, start > 0 ? m_frames.startUtc() + start : m_frames.endUtc());
    for (const TimeRange &range : ranges) {
        // Set before the feed runs, because beginLastRecording ignores the feed's call unless this
        // is the last range.
        m_isLastRange = &range == &ranges.back();
        m_frames.beginFeed({true, false, durationOf(timeline)});
        const int result = feeds::CloudFeed(*access, range).run(*this);
        if (result != vosk::VERR_NONE || isCancelled())
            return result;
    }
    return vosk::VERR_NONE;
}

int Source::fetchFile(int64_t start)
{
    const std::string path = hasScheme(m_address, fileScheme) ? m_address.substr(std::strlen(fileScheme)) : m_address;
    const bool isRemote = isRemoteFile(m_address);
    RemoteFiles remoteFiles(*this);
    const std::unique_ptr<media::FileDemuxer> file =
        isRemote ? media::FileDemuxer::open(m_address, remoteFiles)
                 : media::FileDemuxer::open(path, [this] { return m_frames.isInterrupted(); });
    if (!file) {
        // A failed download explains more than an unknown format, so its error goes first.
        if (remoteFiles.error() != 0)
            return remoteFiles.error();
        // A local file that can be read but not opened has an unknown format; one that cannot be
        // read, or is missing, failed to open.
        return isRemote || access(path.c_str(), R_OK) == 0 ? int(WJ2_ERR_UNKNOWN_FORMAT)
                                                           : int(vosk::VERR_SOURCE_OPEN_FAILED);
    }

    FeedTraits traits;
    traits.hasVideo = knownFormat(file->videoFormat()) != nullptr;
    // Times keep the gaps, so the end includes them: two stretches of 2000 with 5000 between them
    // give 9000.
    traits.duration = traits.end = uint32_t(file->duration() + file->gapLength());
    traits.isSeekable = file->isSeekable();
    traits.maxFrameSize = file->largestSize() ? file->largestSize() + startCodes : unknownFrameSize;
    // The queue learns the traits before the first sample is delivered.
    m_frames.beginFeed(traits);
    // The times of a file with gaps are only known from its start on.
    if (start > 0 && file->gapLength() == 0)
        file->seek(start);
    while (!isCancelled()) {
        std::optional<Sample> sample = file->next();
        // A download error outranks damage, since a file cut off by it can look damaged too. If
        // there is neither, error() is 0 and the end is regular.
        if (!sample)
            return remoteFiles.error() == 0 && file->isDamaged() ? int(vosk::VERR_DATA_FORMAT) : remoteFiles.error();
        deliver(std::move(*sample), file->announcedAudio());
    }
    return vosk::VERR_NONE;
}

// The address that the host has named to go on with; "" when there is none. Hosts name one when they are told that the
// recordings of an address come to their end.
std::string Source::awaitNextAddress()
{
    // Recordings need something in the timeline beyond what was fetched. Other addresses count as
    // work at once.
    const auto hasWork = [this](const std::string &address) {
        return !hasScheme(address, cloudScheme) || !rangesAfter(m_settings.timeline(), m_frames.endUtc()).empty();
    };
    // For a file or a stream the deadline has already come, so only an address named beforehand is
    // taken.
    auto deadline = steady_clock::now();
    if (hasScheme(m_address, cloudScheme)) {
        m_isLastRange = true;
        beginLastRecording(); // unless it was, since there is no recording at all
        // beginLastRecording has set m_nearEndTime by now. The short period counts from that
        // moment, not from here: if the last recording took 10 seconds to fetch after it, no
        // waiting is left.
        deadline = hasWork(m_address) ? deadline + longNoticePeriod : *m_nearEndTime + shortNoticePeriod;
    }
    std::string next = m_settings.takeNextAddress();
    // An address whose recordings are not in the timeline yet is kept while the host completes it,
    // because takeNextAddress gives each address just once.
    while ((next.empty() || !hasWork(next)) && steady_clock::now() < deadline && sleep(pollInterval)) {
        if (next.empty())
            next = m_settings.takeNextAddress();
    }
    return next.empty() || hasWork(next) ? next : std::string();
}

void Source::deliver(Sample sample, const FormatPointer &audioFormat)
{
    // Files and recordings are held back when 120 seconds are queued. A stream is not: its samples
    // are taken as they come.
    if (!m_stream)
        waitForRoom(maxReadAhead);
    const bool isKnown = sample.format && isKnownCodec(sample.format->codec);
    // The queue decides first, so the host gets no stream frame that the queue has refused.
    if (!isKnown || !m_frames.push(sample, knownFormat(audioFormat)) || !m_stream)
        return;
    // The host gets a pointer into the sample's own data, without a copy.
    m_settings.sendFrame({sample.kind == Sample::Video, sample.data->data(), uint32_t(sample.data->size()),
                          sample.isKey, uint32_t(sample.time), uint32_t(sample.duration)});
}

void Source::reportBuffering()
{
    if (const std::optional<bool> isBuffering = m_frames.takeBufferingChange())
        m_settings.sendEvent(*isBuffering ? WJ2_SPLITTER_BUFFERING_BEGAN : WJ2_SPLITTER_BUFFERING_ENDED);
}

// A feed that waits for data calls one of these two again and again.
bool Source::sleep(milliseconds time)
{
    reportBuffering();
    return m_frames.sleep(time);
}

bool Source::isCancelled()
{
    reportBuffering();
    return m_frames.isInterrupted();
}

void Source::beginLastRecording()
{
    // Both the feed and awaitNextAddress call this. The time that is already set keeps the event
    // to one for each address, even after a seek.
    if (!m_isLastRange || m_nearEndTime)
        return;
    // Set even when no event follows, because awaitNextAddress reads it in any case.
    m_nearEndTime = steady_clock::now();
    const std::vector<TimeRange> timeline = m_settings.timeline();
    if (!timeline.empty() && timeline.back().hasEnd())
        m_settings.sendEvent(WJ2_SPLITTER_NEAR_END);
}

void Source::log(const std::string &line)
{
    WJ2Trace("[Ketterby] %s\n", line.c_str());
}

} // namespace ketterby
