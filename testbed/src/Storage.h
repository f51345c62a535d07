#pragma once

#include "Call.h"
#include "HttpServer.h"

#include <string>

// Object storage, as S3 speaks it. A bucket may be the host, "https://qe-varto.localhost/key", or stand in the path,
// "https://localhost/camera.recordings/key": not every program finds a host below localhost.
namespace testbed {

// The credentials with which a client signs requests to its own buckets.
struct StorageAccount
{
    std::string accessKeyId;
    std::string secretKey;
    std::string region;
};

// Cameras of the second device family record into a bucket with an account of its own. It has a clip for each minute.
constexpr char recordingsBucket[] = "camera.recordings";
extern const StorageAccount recordingsAccount;

bool isForStorage(const Request &request);
Reply answerOfStorage(Call &call);

} // namespace testbed
