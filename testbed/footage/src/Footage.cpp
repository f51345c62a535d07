/*
 * Hands out videos, sounds and stills, each made or loaded on first request and then kept in
 * memory until the process ends. Clips come from files, or are transcoded from another clip or
 * from a user's file, and callers get references into the cache. Clip's index functions treat a
 * clip as an endless loop, with indexes that go on counting in each round. rawStream uses them to
 * merge video and sound into one run of packets.
 */
#include <Footage/Footage.h>

#include "ClipFile.h"
#include "Transcoding.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <map>
#include <mutex>
#include <sstream>

namespace footage {
namespace {

std::string pathOf(const std::string &name)
{
    return FOOTAGE_FOLDER "/" + name;
}

// Makes each value once. Making one does not hold up those who ask for another.
template <typename Value, typename Make>
const Value &cached(const std::string &key, Make make)
{
    // Entries stay where they are when the map grows, so the reference taken under the lock can be
    // used after it is released.
    struct Entry
    {
        std::once_flag made;
        Value value;
    };
    static std::mutex mutex;                                  // guards the map
    // The lambda's type is a template argument, so each calling function has a map of its own and
    // keys need to be unique only within it.
    static auto &entries = *new std::map<std::string, Entry>; // server threads may outlive static objects

    std::unique_lock lock(mutex);
    Entry &entry = entries[key];
    lock.unlock();
    // This must run without the lock, as video asks for another video while making one. If make
    // throws, the flag stays unset and the next caller tries again.
    std::call_once(entry.made, [&] { entry.value = make(); });
    return entry.value;
}

Clip loadBuiltClip(const std::string &name)
{
    std::optional<Clip> clip = loadClip(pathOf(name));
    if (!clip)
        throw std::runtime_error(pathOf(name) + " is missing or damaged");
    return std::move(*clip);
}

// Another process may be making the same file.
void keep(const Clip &clip, const std::string &path)
{
    const std::string unfinished = path + "." + std::to_string(getpid());
    // Renaming replaces the file in one step, so a reader never finds half a clip. A failure only
    // costs the stored copy, as the caller still has the clip.
    if (!saveClip(clip, unfinished) || std::rename(unfinished.c_str(), path.c_str()) != 0)
        std::remove(unfinished.c_str());
}

void appendLittleEndian(std::string &bytes, uint32_t value, int size)
{
    for (int i = 0; i < size; ++i)
        bytes += char(value >> 8 * i);
}

} // namespace

uint64_t Clip::indexAt(uint64_t time) const
{
    // The search begins at the second frame, so the result is never below the first. With frames
    // at 0, 66 and 133 and a duration of 200, time 470 is 70 in the third round: the next later
    // frame is 2, which gives 2 * 3 + 1 = 7. The clip needs a frame and a duration above 0.
    const auto later = std::upper_bound(frames.begin() + 1, frames.end(), time % duration,
                                        [](uint64_t wanted, const Frame &frame) { return wanted < frame.time; });
    return time / duration * frames.size() + (later - frames.begin() - 1);
}

uint64_t Clip::keyIndexAt(uint64_t time) const
{
    uint64_t index = indexAt(time);
    // The first frame of a round ends the search even if it is not a key frame, so the result
    // stays in the same round.
    while (index % frames.size() != 0 && !frameAt(index).isKey)
        --index;
    return index;
}

const Clip &video(Scene scene, Quality quality, VideoCodec codec)
{
    const std::string name = fileName(scene, quality, codec);
    const bool isLarge = quality > Quality::High;
    return cached<Clip>(name, [&] {
        // Smaller H264 clips must exist as files, and loading throws if they do not. Others are
        // loaded if present and transcoded otherwise, and only the large ones are then stored.
        if ((codec == VideoCodec::H264 && !isLarge) || std::ifstream(pathOf(name)))
            return loadBuiltClip(name);
        Clip clip = transcode(video(scene, isLarge ? Quality::High : quality), quality, codec);
        if (isLarge)
            keep(clip, pathOf(name));
        return clip;
    });
}

const Clip &audio(AudioCodec codec)
{
    return cached<Clip>(fileName(codec), [&] { return loadBuiltClip(fileName(codec)); });
}

const Clip *videoFromFile(const std::string &path, Quality quality, VideoCodec codec)
{
    const std::string key = std::to_string(int(quality)) + std::to_string(int(codec)) + path;
    // The optional itself is cached, so a file that could not be read is not tried again under the
    // same key.
    const auto &clip = cached<std::optional<Clip>>(key, [&] { return transcodeFile(path, quality, codec); });
    return clip ? &*clip : nullptr;
}

const std::string &still(Scene scene)
{
    return cached<std::string>(stillFileName(scene), [&] {
        std::ostringstream bytes;
        bytes << std::ifstream(pathOf(stillFileName(scene)), std::ios::binary).rdbuf();
        return bytes.str();
    });
}

Scene sceneFor(int label, int64_t cameraId)
{
    // The cast to unsigned keeps the remainder from being negative for a negative ID.
    if (label < 1 || label > int(Scene::Yard))
        return Scene(uint64_t(cameraId) % sceneCount);
    const Scene scene = Scene(label - 1);
    return scene == Scene::CarPark && cameraId % 2 == 0 ? Scene::Yard : scene;
}

std::string packet(uint8_t type, uint8_t kind, uint16_t duration, uint32_t time, uint32_t sequence,
                   const std::string &payload)
{
    // The header takes 16 bytes: type, kind, 2 bytes of duration, then payload size, time and
    // sequence with 4 each.
    std::string bytes{char(type), char(kind)};
    appendLittleEndian(bytes, duration, 2);
    appendLittleEndian(bytes, uint32_t(payload.size()), 4);
    appendLittleEndian(bytes, time, 4);
    appendLittleEndian(bytes, sequence, 4);
    return bytes + payload;
}

std::string configPayload(const Clip &video, const Clip *audio, const std::string &config)
{
    constexpr uint32_t none = 0x6E6F6E65;
    std::string bytes;
    appendLittleEndian(bytes, video.codec, 4);
    appendLittleEndian(bytes, audio ? audio->codec : none, 4);
    return bytes + config;
}

std::string rawStream(const Clip &video, const Clip *audio, uint32_t duration, uint64_t start, uint32_t firstTime)
{
    std::string bytes = packet(4, 0, 0, firstTime, 0, configPayload(video, audio, video.config));
    if (audio)
        bytes += packet(3, 0, 0, firstTime, 0, configPayload(video, audio, audio->config));

    uint64_t videoIndex = video.keyIndexAt(start);
    // Times and the duration count from the key frame, not from the requested start, so that
    // decoding can begin with the first packet.
    start = video.timeOf(videoIndex);
    uint64_t audioIndex = audio ? audio->indexAt(start) : 0;
    // Sound that began before the key frame is skipped. Its time minus start would wrap to a huge
    // number and end the stream at once.
    if (audio && audio->timeOf(audioIndex) < start)
        ++audioIndex;

    for (;;) {
        // The earlier frame goes first, and video does when both have the same time. As the times
        // only grow, the first frame past the duration ends the stream.
        const bool isAudio = audio && audio->timeOf(audioIndex) < video.timeOf(videoIndex);
        const Clip &clip = isAudio ? *audio : video;
        const uint64_t index = isAudio ? audioIndex++ : videoIndex++;
        const uint64_t time = clip.timeOf(index) - start;
        if (time >= duration)
            return bytes;
        const Frame &frame = clip.frameAt(index);
        bytes += packet(isAudio ? 1 : 2, frame.isKey, frame.duration, firstTime + time, index, frame.data);
    }
}

} // namespace footage
