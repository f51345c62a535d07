#pragma once

#include <Testbed/Service.h>

#include <curl/curl.h>
#include <nlohmann/json.hpp>

#include <string>
#include <vector>

using Json = nlohmann::json;

struct Answer
{
    CURLcode result;
    long status;
    std::string body;

    Json json() const { return Json::parse(body, nullptr, false); }
    int code() const { return json().value("code", -1); }
};

// Settings whose keys the tests know in plain text: "services-key" with "services-secret-01", and so on.
extern const char *const plainKeys;

// A client of the service, written from the protocol description and independently of the service's checks.
std::string signatureOf(const std::string &accessKey, const std::string &secret, const std::string &time,
                        const std::string &path, const std::string &content);

// Any request. A connection stays open from one to the next.
class Client
{
public:
    // Trusts the CA that the settings name.
    explicit Client(const testbed::Service &service);
    explicit Client(const std::string &url) : m_url(url + "/") {}
    ~Client() { curl_easy_cleanup(m_handle); }
    Client(const Client &) = delete;
    Client &operator=(const Client &) = delete;

    // Empty: only the system's CAs are trusted.
    void trust(const std::string &authorityFile) { m_authority = authorityFile; }

    Answer send(const std::string &method, const std::string &target, const std::string &body = "",
                const std::vector<std::string> &headers = {});

    // The same with the headers of a signed request, and with the session's token when there is one.
    Answer sendSigned(const std::string &method, const std::string &path, const std::string &content = "",
                      std::vector<std::string> headers = {});

    std::string accessKey = "services-key";
    std::string secret = "services-secret-01";
    std::string token;

private:
    CURL *m_handle = curl_easy_init();
    std::string m_url;
    std::string m_authority;
};
