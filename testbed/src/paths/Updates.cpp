/*
 * Offers updates to the client and sends installers that are sound or flawed in a chosen way. A
 * test calls offerUpdate() to store the kind of installer in the shared organisation,
 * checkForUpdate() then announces it with an address that ends in that kind, and installer()
 * builds the file when the client fetches it. The version in the organisation is both announced
 * and, for most kinds, signed into the file. Two older paths report versions without offering
 * anything.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"
#include "../Publisher.h"

namespace testbed {

namespace {

// The shell stops reading at "exit", before the filler and the signature.
const char installerScript[] = "#!/bin/sh\necho 'The test installer has run.' > \"$0.log\"\nexit\n";
constexpr std::size_t fillerSize = 1024 * 1024;
// Shifts a size_t, as 2 << 30 would overflow an int.
constexpr std::size_t hugeSize = std::size_t(2) << 30; // announced, but not sent
constexpr std::size_t installerBlocks = 20;
// 20 blocks at 40 milliseconds take at least 0.8 seconds.
constexpr std::chrono::milliseconds blockInterval(40);

Reply checkForUpdate(Call &call)
{
    if (call.request.header("appName") != "DORVIK")
        throw Refusal{InvalidParameter, "the header \"appName\" is not the client's"};
    text(call.fields, "currentDeviceType");
    integer(call.fields, "operateSystem");
    const std::string version = text(call.fields, "currentVersion");
    const Json &update = call.state.organisation["update"];
    const std::string installer = update.at("installer");
    // An empty name means that no update is offered, and the client gets its own version back as
    // the latest.
    if (installer.empty())
        return answer(0, {{"canUpdate", 0}, {"appUrl", ""}, {"latestVersion", version}});
    return answer(0, {{"canUpdate", 1},
                      {"isForce", update.value("isMandatory", false) ? 1 : 0},
                      {"appUrl", addressOf(call, "installers/" + installer)},
                      {"latestVersion", update.at("version")},
                      {"updateDescription", update.at("description")}});
}

std::string makeInstaller(const std::string &kind, const std::string &version, const Publisher &publisher)
{
    const std::string executable = installerScript + std::string(fillerSize, '#');
    // These three have the same content; installer() makes the difference in the length it
    // announces.
    if (kind == "signed" || kind == "unsized" || kind == "huge")
        return publisher.sign(executable, version);
    // Changes one byte in the middle of the filler after signing. The length stays the same and
    // the script still runs, but the signature no longer fits.
    if (kind == "altered")
        return publisher.sign(executable, version).replace(fillerSize / 2, 1, "!");
    // Signed by a new Publisher in place of the one the server holds.
    if (kind == "foreign")
        return Publisher().sign(executable, version);
    // The signature is genuine, but for 1.0.0 and not for the version announced.
    if (kind == "old")
        return publisher.sign(executable, "1.0.0");
    if (kind == "unsigned")
        return executable;
    throw Refusal{NoSuchPath, "there is no such installer"};
}

// Slowly enough for a progress bar to move. A stall or cut comes halfway.
void sendInBlocks(const std::string &file, ResponseBody &body, const std::optional<Fault> &fault)
{
    // The + 1 makes 20 blocks cover the rest of the division: 1,048,719 bytes give blocks of
    // 52,436, enough for 1,048,720. The file must not be tiny, or a late block would start past
    // its end and substr() would throw. The filler alone ensures that.
    const std::size_t blockSize = file.size() / installerBlocks + 1;
    for (std::size_t block = 0; block < installerBlocks; ++block) {
        std::chrono::milliseconds pause = blockInterval;
        // Blocks 0 to 9 are sent before the fault strikes.
        if (fault && block == installerBlocks / 2) {
            if (fault->kind == Fault::CutOff)
                return body.cutOff();
            pause += std::chrono::milliseconds(fault->value);
        }
        // Either call may report false, and then the rest is not sent.
        if (!body.waitFor(pause) || !body.write(file.substr(block * blockSize, blockSize)))
            return;
    }
}

Reply installer(Call &call)
{
    // An unknown kind is refused here, before a reply exists.
    const std::string kind = text(call.fields, "kind"),
                      file =
                          makeInstaller(kind, call.state.organisation["update"].at("version"), *call.state.publisher);
    Reply reply;
    reply.type = "application/octet-stream";
    reply.stream = [file](ResponseBody &body, const std::optional<Fault> &fault) { sendInBlocks(file, body, fault); };
    // "unsized" leaves the length unset. "huge" announces 2 GiB, though the file is little more
    // than 1 MiB.
    if (kind != "unsized")
        reply.streamLength = kind == "huge" ? hugeSize : file.size();
    return reply;
}

Reply offerUpdate(Call &call)
{
    // Keeps the version and description. A request without an installer withdraws the offer.
    call.state.organisation["update"].update({{"installer", optionalText(call.fields, "installer")},
                                              {"isMandatory", optionalText(call.fields, "mandatory") == "1"}});
    return answer(0);
}

// On this older path every client is up to date.
Reply newestClient(Call &call)
{
    // Reads the members for the check alone; their values are not used.
    for (const char *member : {"productKey", "os", "bundleId"})
        text(call.fields, member);
    if (call.request.header("flowInfo").empty())
        throw Refusal{InvalidParameter, "the header \"flowInfo\" is missing"};
    return answerOfDevices({{"version", text(call.fields, "clientAppVersion")}, {"updatetype", 0}});
}

Reply cameraVersions(Call &call)
{
    Json versions = Json::array();
    for (const Json &wanted : call.fields.value("cameras", Json::array())) {
        const Json &camera = cameraWith(call.state, text(wanted, "cameraId"));
        versions.push_back(
            {{"failflag", 0},
             {"cameraid", camera.at("deviceId")},
             {"updateinfo", {{"currentfirmwareversion", "5.2.1"}, {"currentcameraappversion", "3.0.7"}}}});
    }
    // The body is the bare array, without the envelope of answer().
    Reply reply;
    reply.body = versions.dump();
    return reply;
}

} // namespace

void addUpdates(Paths &paths)
{
    paths.add("POST", "ms/v1/checkVersionUpdate", signedByClient, checkForUpdate);
    paths.add("GET", "installers/{kind}", openToAll, installer);
    paths.add("POST", "testbed/update", openToAll, offerUpdate);
    paths.add("POST", "auto-update/checkCompatibility", openToAll, newestClient);
    paths.add("POST", "auto-update/checkMultiCameraV2", openToAll, cameraVersions);
}

} // namespace testbed
