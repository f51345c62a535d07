#include "../Checks.h"
#include "../Paths.h"

#include <cstdlib>

namespace testbed {

namespace {

constexpr std::size_t largestFile = 128 * 1024 * 1024;

// "files/1000" is a file of 1000 bytes.
Reply file(Call &call)
{
    const std::size_t size = std::strtoul(text(call.fields, "size").c_str(), nullptr, 10);
    if (size == 0 || size > largestFile)
        throw Refusal{NoSuchPath, "a file has the name of its size, at most 128 MiB"};
    Reply reply;
    reply.type = "application/octet-stream";
    reply.body.assign(size, 'x');
    return reply;
}

// "files/moved?to=/files/1000" redirects; "files/moved" redirects in a loop.
Reply movedFile(Call &call)
{
    Reply reply;
    reply.status = 302;
    reply.location = call.fields.contains("to") ? text(call.fields, "to") : "/files/moved";
    return reply;
}

// The signature covers the name of the file in place of the body.
void signedUpload(Call &call)
{
    Request signedRequest = call.request;
    signedRequest.body = Json{{"file", text(fieldsOf(call.request), "filename")}}.dump();
    Call signedCall = {signedRequest, call.state, {}, call.isTokenForgotten};
    signedIn(signedCall);
}

// The file is not kept: its address gives one of the same size.
Reply upload(Call &call)
{
    return answer(0, {{"downloadUrl", addressOf(call, "files/" + std::to_string(text(call.fields, "file").size()))}});
}

Reply noteLogUrl(Call &call)
{
    integer(call.fields, "id");
    text(call.fields, "logUrl");
    return answer(0);
}

} // namespace

void addFiles(Paths &paths)
{
    paths.add("GET", "files/moved", openToAll, movedFile);
    paths.add("GET", "files/{size}", openToAll, file);
    paths.add("POST", "v1/file/upload", signedUpload, upload);
    paths.add("POST", "ms/v1/feedback/updateLogUrl", signedIn, noteLogUrl);
}

} // namespace testbed
