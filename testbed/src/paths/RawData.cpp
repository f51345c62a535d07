// The cloud's recordings as raw files: the packets of a camera's stream, back to back.

#include "../CameraMedia.h"
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

namespace testbed {

namespace {

// Two whole loops of footage, so each file starts at the same point of the loop.
constexpr std::int64_t fileLength = 2 * footage::loopDuration;
constexpr std::int64_t timeKept = 7LL * 24 * 60 * 60 * 1000;
constexpr int noSuchFile = 38004;
constexpr std::int64_t idOfStart = 60000000000000; // a file's id is its start with a 6 before it

// A file starts with a key frame, and exists once it is complete.
bool isFile(const CameraMedia &camera, std::int64_t start)
{
    // The end of the file must lie within the time kept and must not be in the future. Adding the
    // phase shifts the grid of starts for each camera.
    return start + fileLength > camera.present - timeKept && start <= camera.present - fileLength &&
           (start + camera.phase) % fileLength == 0;
}

Reply list(Call &call)
{
    const Json &data = wrappedFields(call);
    // A negative size wraps to a huge unsigned value and fails the upper limit.
    const std::size_t pageSize = integer(data, "pageSize");
    if (pageSize < 1 || pageSize > 1000)
        throw Refusal{InvalidParameter, "\"pageSize\" is not between 1 and 1000"};

    const Json &record = cameraWithCloudId(call.state, wholeNumber(data, "cloudDid"));
    checkToken(call, call.request.header("userToken"), record);
    const CameraMedia camera(call.state, record);
    const std::int64_t from = std::clamp(wholeNumber(data, "startTime"), camera.present - timeKept, camera.present);
    const std::int64_t to = wholeNumber(data, "endTime");
    const auto isWanted = [&](std::int64_t start) { return start < to && start <= camera.present - fileLength; };
    Json files = Json::array();
    // Rounds down to the start of the file that contains "from". With a length of 60, a phase of
    // 10 and from = 155, (155 + 10) / 60 * 60 - 10 gives 110, and that file runs to 170.
    std::int64_t start = (from + camera.phase) / fileLength * fileLength - camera.phase;
    for (; isWanted(start) && files.size() < pageSize; start += fileLength)
        files.push_back({{"rawId", idOfStart + start},
                         {"fileMark", std::to_string(wholeNumber(data, "cloudDid"))},
                         {"startTime", start},
                         {"endTime", start + fileLength}});
    // "next" tells that the page is full; the files come oldest first.
    return answer(200, {{"next", files.size() == pageSize}, {"encryptType", ""}, {"rawList", files}});
}

Reply download(Call &call)
{
    const Json &data = wrappedFields(call);
    text(data, "encryptType");
    // list() hands out the camera's cloud id as fileMark.
    const CameraMedia camera(call.state, cameraWithCloudId(call.state, wholeNumber(data, "fileMark")));
    const std::int64_t start = wholeNumber(data, "fileKey") - idOfStart;
    // The id comes from the client, so the start has to be tested against the same grid and limits
    // that list() works with.
    if (!isFile(camera, start))
        throw Refusal{noSuchFile, "\"fileKey\" names no recording"};

    constexpr int segmentStart = 5;
    // One packet of type 5 precedes the stream. The start plus the phase is a multiple of
    // fileLength here, as isFile() has checked.
    const std::string file =
        footage::packet(segmentStart, 0, 0, 0, 0, "") +
        footage::rawStream(camera.video(footage::Quality::Standard), camera.audio(), fileLength, start + camera.phase);
    Reply reply;
    reply.type = "application/octet-stream";
    reply.streamLength = file.size();
    // Captures the file by value, because the local one is gone when the body is sent.
    reply.stream = [file](ResponseBody &body, const std::optional<Fault> &fault) {
        body.write(file.substr(0, file.size() / 2));
        // The full length is already announced, so the client can tell that the second half is
        // missing.
        if (fault && fault->kind == Fault::CutOff)
            return body.cutOff();
        if (fault && fault->kind == Fault::Stall)
            body.waitFor(std::chrono::milliseconds(fault->value));
        body.write(file.substr(file.size() / 2));
    };
    return reply;
}

} // namespace

void addRawData(Paths &paths)
{
    paths.add("POST", "timeline/raw/list", signedForUser, list);
    paths.add("POST", "timeline/file/download", signedByClient, download);
}

} // namespace testbed
