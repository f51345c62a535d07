/*
 * Serves the cameras of the second family, which have their own login, token and signature. A
 * client first trades its user's token for a camera's token in token(), then sends that in the
 * header "token" to ask for the status or the live addresses. cloudState() stands apart: it takes
 * a signature in place of a token and tells where the recordings are. Sessions and cameras come
 * from the state shared with the other paths, and the expected credentials from the deployment.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Crypto.h"
#include "../Paths.h"
#include "../Storage.h"
#include "../Texts.h"

#include <Deployment/Deployment.h>

#include <algorithm>

namespace testbed {

namespace {

std::string lowerCase(std::string text)
{
    // tolower() is undefined for negative values, so each character has to pass as unsigned char.
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

// The token is that of any camera: one serves for a whole list.
void withDeviceToken(Call &call)
{
    // A session counts here if its user is the deviceId of some camera, which need not be the one
    // asked about. A person's session does not pass.
    const Sessions::Session *session = call.state.sessions.find(call.request.header("token"));
    if (call.isTokenForgotten || !session || !call.state.organisation.find("cameras", "deviceId", session->user))
        throw Refusal{SessionEnded, "the header \"token\" is not that of a camera"};
}

void withSignature(Call &call)
{
    const Json fields = fieldsOf(call.request);
    // The parts are joined without separators, and Data goes in as lower case. Data of {uid:"AB"}
    // gives appid=1007data={uid:"ab"}type=1appsecretkey= and then the secret.
    const std::string signedText = "appid=1007data=" + lowerCase(text(fields, "Data")) +
                                   "type=1appsecretkey=" + deployment::text("videoPlatform.applicationSecret");
    if (text(fields, "Appid") != "1007" || text(fields, "Type") != "1" || text(fields, "Sign") != hex(md5(signedText)))
        throw Refusal{WrongSignature, "\"Sign\" does not fit the other parameters"};
}

// The client's own account asks, for a signed-in user at the video platform.
Reply token(Call &call)
{
    const std::string agent = "deviceAgents.production.";
    if (text(call.fields, "username") != deployment::text(agent + "user") ||
        text(call.fields, "password") != deployment::text(agent + "password"))
        throw Refusal{WrongPassword, "\"username\" and \"password\" are not those of the client"};
    const Sessions::Session *session = call.state.sessions.find(text(call.fields, "checkToken"));
    // Two identities are checked: the client's account above, and here the user, whose session
    // must belong to the given phone number.
    if (call.isTokenForgotten || !session || session->user != text(call.fields, "phone"))
        throw Refusal{SessionEnded, "\"checkToken\" is not that of \"phone\""};
    if (text(call.fields, "appName") != deployment::text("videoPlatform.applicationName") ||
        text(call.fields, "version").empty())
        throw Refusal{InvalidParameter, "\"appName\" or \"version\" is not the client's"};
    const Json &camera = cameraWith(call.state, text(call.fields, "deviceId"));
    return replyWith({{"data", {{"token", openCamera(call.state, camera)}}}});
}

// A digit for each camera: 1 is online.
Reply status(Call &call)
{
    if (text(call.fields, "type") != "1")
        throw Refusal{InvalidParameter, "\"type\" is not 1"};
    Reply reply;
    reply.type = "text/plain";
    // The digits follow the order of the ids. For "A,B" with B offline the body is 10.
    for (const std::string &id : split(text(call.fields, "uid"), ','))
        reply.body += cameraWith(call.state, id).value("isOffline", false) ? '0' : '1';
    return reply;
}

Reply liveAddresses(Call &call)
{
    // The deviceId is taken from the record, not from the request.
    const std::string stream = cameraWith(call.state, text(call.fields, "uid")).at("deviceId");
    // This session is opened for "live/" and the stream, so its token differs from the camera's
    // own. All three addresses share it.
    const std::string host = call.request.header("Host"),
                      proof = "?token=" + call.state.sessions.open("live/" + stream).token;
    return replyWith({{"m3u8", "https://" + host + "/live/" + stream + ".m3u8" + proof},
                      {"rtsp", "rtsp://" + host + "/live/" + stream + proof},
                      {"rtmp", "rtmp://" + host + "/live/" + stream + proof}});
}

// Where the camera records to.
Reply cloudState(Call &call)
{
    const std::string data = text(call.fields, "Data"), start = "{uid:\"", end = "\"}";
    // Without this check the unsigned subtraction below would wrap for a short text.
    if (data.size() < start.size() + end.size())
        throw Refusal{InvalidParameter, "\"Data\" names no camera"};
    // Data is no valid JSON, as its key has no quotes, so the id is cut out by length: {uid:"A7"}
    // has 10 characters, and 10 - 6 - 2 leaves 2. The id keeps its case here; lower case matters
    // for the signature alone.
    const Json &camera = cameraWith(call.state, data.substr(start.size(), data.size() - start.size() - end.size()));
    // The endpoint is the host that was asked, so the client looks for recordings at the address
    // it already uses.
    return replyWith({{"Code", 0},
                      {"Data",
                       {{"CloudDevices", Json::array({{{"DeviceSn", camera.at("deviceId")},
                                                       {"AccessKeyId", recordingsAccount.accessKeyId},
                                                       {"AccessSecretKey", recordingsAccount.secretKey},
                                                       {"EndPoint", "https://" + call.request.header("Host")},
                                                       {"Bucket", recordingsBucket},
                                                       {"SignRegion", recordingsAccount.region}}})}}}});
}

} // namespace

void addSecondFamily(Paths &paths)
{
    paths.add("GET", "agent/loginAndCheckToken", openToAll, token);
    paths.add("GET", "api/assign/ddns/getStatus", withDeviceToken, status);
    paths.add("GET", "api/assign/ddns/getAllAddress", withDeviceToken, liveAddresses);
    paths.add("GET", "api/vandrel/getcloudstate", withSignature, cloudState);
}

} // namespace testbed
