#pragma once

#include <Deployment/Export.h>

#include <string>
#include <vector>

// The settings of a deployment: where its services are, and the accounts and keys they expect. The file
// config/deployment.json describes each of them and holds the defaults; DORVIK_DEPLOYMENT names another file. It is
// read once, at the first question, which may come from any thread and before the main routine runs.
//
//     curl_easy_setopt(handle, CURLOPT_URL, deployment::text("hosts.production.discovery").c_str());
//
// A file with a mistake ends the program with a line that names the place, and so does a path that does not exist or
// holds another kind of value. Many settings are secrets: keep them out of every log.
namespace deployment {

// The text stays where it is until the process has ended.
DEPLOYMENT_API const std::string &text(const std::string &path);
DEPLOYMENT_API int number(const std::string &path);
DEPLOYMENT_API bool flag(const std::string &path);
DEPLOYMENT_API std::vector<std::string> texts(const std::string &path);

// A text that names a file, as an absolute path: a relative one starts at the folder of the settings file.
DEPLOYMENT_API std::string filePath(const std::string &path);

// The certificate of one more authority that TLS connections trust; empty when there is no such file.
DEPLOYMENT_API std::string extraCertificateFile();

} // namespace deployment
