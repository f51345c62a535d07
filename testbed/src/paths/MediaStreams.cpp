/*
 * Serves video over HTTP: live streams, recordings from the card and the pieces of playlists. The
 * paths are open to all because each handler checks the token in the request's fields itself. A
 * session's "user" is the name of a stream here, so a token opens just the stream it was given out
 * for.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../MediaStream.h"
#include "../Paths.h"

namespace testbed {

namespace {

// In whole seconds. Playlists start and end on multiples of it, and live() divides by it, so a GOP
// has to last at least one second.
constexpr int gopSeconds = footage::framesPerGop / footage::framesPerSecond;

// Players only understand HTTP status codes.
void checkToken(const Call &call, const std::string &resource)
{
    const Sessions::Session *session = call.state.sessions.find(optionalText(call.fields, "token"));
    if (call.isTokenForgotten || !session || session->user != resource)
        throw Refusal{NoSuchPath, "\"token\" was not given out for this stream"};
}

std::string stemOf(const std::string &file)
{
    // Cuts at the first dot: "cam7.live.flv" gives "cam7". A name without a dot stays whole.
    return file.substr(0, file.find('.'));
}

Reply live(Call &call)
{
    const std::string file = text(call.fields, "file"), serial = stemOf(file);
    // A playlist's token is bound to "live/" and the serial number, without the ending, so that
    // piece() can accept it too. The token of a continuous stream is bound to the full path.
    if (file == serial + ".m3u8") {
        checkToken(call, "live/" + serial);
        // Rounds the camera's time down to a full GOP. With GOPs of 4 seconds, 1003 seconds become
        // 1000, and the list covers 960 to 1000, ten GOPs.
        const std::int64_t end = timeOf(cameraWith(call.state, serial)) / 1000 / gopSeconds * gopSeconds;
        return playlist(call, serial, end - 10 * gopSeconds, end, gopSeconds, true);
    }
    checkToken(call, call.request.path);
    const Json &camera = cameraWith(call.state, serial);
    return mediaStream(call.state, camera, Container::Flv, {timeOf(camera), 0, call.state.leases[call.request.path]});
}

// From where the last play command has set the card.
Reply card(Call &call)
{
    checkToken(call, call.request.path);
    const Json &camera = cameraWith(call.state, stemOf(text(call.fields, "file")));
    // Without a "cardPosition", playing starts at the camera's present time.
    return mediaStream(
        call.state, camera, Container::Flv,
        {camera.value("cardPosition", timeOf(camera)), timeOf(camera), call.state.leases[call.request.path]});
}

Reply piece(Call &call)
{
    const std::string serial = text(call.fields, "serial");
    checkToken(call, "live/" + serial);
    // The file is named after its start in seconds, and stoll stops at the ending: "1000.ts" with
    // "seconds" 4 covers 1,000,000 to 1,004,000 ms.
    const std::int64_t start = std::stoll(text(call.fields, "file")) * 1000;
    return mediaStream(call.state, cameraWith(call.state, serial), Container::TransportStream,
                       {start, start + wholeNumber(call.fields, "seconds") * 1000});
}

} // namespace

void addMediaStreams(Paths &paths)
{
    paths.add("GET", "live/{file}", openToAll, live);
    paths.add("GET", "card/{file}", openToAll, card);
    paths.add("GET", "pieces/{serial}/{file}", openToAll, piece);
}

} // namespace testbed
