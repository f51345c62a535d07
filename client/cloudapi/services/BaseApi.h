#pragma once

#include <mutex>
#include <string>

namespace iot {

// What proves to a service who asks, and where the service is.
struct Credentials
{
    std::string accessKey;
    std::string secret;
    std::string host; // a base URL: "https://localhost:24443/"
    std::string osText;
    std::string token;  // of the signed-in user
    std::string userId; // of the same user, for the services that ask for it
};

// The base of every client of a cloud service. Any thread may call, also while the user signs in anew: an operation
// takes its credentials once, at its start.
class BaseApi
{
public:
    BaseApi(std::string accessKey, std::string secret, std::string host);
    virtual ~BaseApi() = default;
    BaseApi(const BaseApi &) = delete;
    BaseApi &operator=(const BaseApi &) = delete;

    // An empty token is refused, and the old one stays.
    virtual void UpdateToken(const std::string &token);

    // What a new sign-in changes, at once, so that no request mixes two accounts. Without a secret the keys stay.
    void SetLogin(const std::string &token, const std::string &userId, const std::string &accessKey = {},
                  const std::string &secret = {});

    void SetKeys(const std::string &accessKey, const std::string &secret);
    void SetHost(const std::string &host); // as BaseUrl() takes it
    void SetOsText(const std::string &text);

    Credentials credentials() const;

    // The header line that tells the services about this client.
    std::string FlowInfo() const;

private:
    mutable std::mutex m_mutex; // guards the credentials
    Credentials m_credentials;
};

} // namespace iot
