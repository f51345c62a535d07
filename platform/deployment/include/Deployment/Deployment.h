#pragma once

#include <Deployment/Export.h>

#include <string>
#include <vector>

// The settings of a deployment: the URLs of its services, and the accounts and keys they expect. config/deployment.json
// documents each setting and holds the defaults. DORVIK_DEPLOYMENT names another file; without it one in the writable
// folder comes first. It is read once, at the first call, which may come from any thread and before main.
//
//     curl_easy_setopt(handle, CURLOPT_URL, deployment::text("hosts.production.discovery").c_str());
//
// An error in the file ends the program with a message that names its position; so does asking for a setting that does
// not exist or has another type. Many settings are secrets: never log them.
namespace deployment {

// The returned string stays valid until the process ends.
DEPLOYMENT_API const std::string &text(const std::string &path);
DEPLOYMENT_API int number(const std::string &path);
DEPLOYMENT_API std::vector<std::string> texts(const std::string &path);

// A string that names a file, as an absolute path: a relative one starts at the folder of the settings file.
DEPLOYMENT_API std::string filePath(const std::string &path);

// The file of one more CA certificate that TLS connections trust; empty when there is no such file.
DEPLOYMENT_API std::string extraCertificateFile();

} // namespace deployment
