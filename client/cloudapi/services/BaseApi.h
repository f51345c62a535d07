#pragma once

#include <mutex>
#include <string>

namespace iot {

// The URL of a service and the credentials for it.
struct Credentials
{
    std::string accessKey;
    std::string secret;
    std::string host; // a base URL: "https://localhost:24443/"
    std::string osText;
    std::string token;  // of the signed-in user
    std::string userId; // of the same user, for the services that ask for it
};

// The base class of every cloud service client. Thread-safe, also during a new sign-in: an operation copies the
// credentials once, at its start.
class BaseApi
{
public:
    BaseApi(std::string accessKey, std::string secret, std::string host);
    virtual ~BaseApi() = default;
    BaseApi(const BaseApi &) = delete;
    BaseApi &operator=(const BaseApi &) = delete;

    // An empty token is refused, and the old one stays.
    virtual void UpdateToken(const std::string &token);

    // Replaces all credentials atomically, so that no request mixes two accounts. Without a secret the keys are kept.
    void SetLogin(const std::string &token, const std::string &userId, const std::string &accessKey = {},
                  const std::string &secret = {});

    void SetKeys(const std::string &accessKey, const std::string &secret);
    void SetHost(const std::string &host); // as BaseUrl() takes it
    void SetOsText(const std::string &text);

    Credentials credentials() const;

    // The header line that identifies this client to the services.
    std::string FlowInfo() const;

private:
    mutable std::mutex m_mutex; // guards the credentials
    Credentials m_credentials;
};

} // namespace iot
