#include "../Checks.h"
#include "../Paths.h"

#include <cstdlib>

namespace testbed {

namespace {

constexpr std::size_t largestFile = 64 * 1024 * 1024;

// "files/1000" is a file of 1000 bytes.
Reply file(Call &call)
{
    const std::size_t size = std::strtoul(text(call.fields, "size").c_str(), nullptr, 10);
    if (size == 0 || size > largestFile)
        throw Refusal{NoSuchPath, "a file has the name of its size, at most 64 MiB"};
    Reply reply;
    reply.type = "application/octet-stream";
    reply.body.assign(size, 'x');
    return reply;
}

// "files/moved?to=/files/1000" sends the client on, "files/moved" in a circle.
Reply movedFile(Call &call)
{
    Reply reply;
    reply.status = 302;
    reply.location = call.fields.contains("to") ? text(call.fields, "to") : "/files/moved";
    return reply;
}

} // namespace

void addFiles(Paths &paths)
{
    paths.add("GET", "files/moved", openToAll, movedFile);
    paths.add("GET", "files/{size}", openToAll, file);
}

} // namespace testbed
