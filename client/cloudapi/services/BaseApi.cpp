#include "cloudapi/services/BaseApi.h"

#include "cloudapi/files/Machine.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/SignedRequests.h"

#include <utility>

namespace iot {

BaseApi::BaseApi(std::string accessKey, std::string secret, std::string host)
    : m_credentials{std::move(accessKey), std::move(secret), std::move(host), {}, {}, {}}
{
}

void BaseApi::UpdateToken(const std::string &token)
{
    if (token.empty()) {
        NetworkLog::error("iot::BaseApi::UpdateToken", "error, token   is null\n");
        return;
    }
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_credentials.token = token;
}

void BaseApi::SetLogin(const std::string &token, const std::string &userId, const std::string &accessKey,
                       const std::string &secret)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_credentials.token = token;
    m_credentials.userId = userId;
    if (secret.empty())
        return;
    m_credentials.accessKey = accessKey;
    m_credentials.secret = secret;
}

void BaseApi::SetKeys(const std::string &accessKey, const std::string &secret)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_credentials.accessKey = accessKey;
    m_credentials.secret = secret;
}

void BaseApi::SetHost(const std::string &host)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_credentials.host = BaseUrl(host);
}

void BaseApi::SetOsText(const std::string &text)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_credentials.osText = text;
}

Credentials BaseApi::credentials() const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return m_credentials;
}

std::string BaseApi::FlowInfo() const
{
    constexpr std::size_t longest = 255;
    const std::string line = "flowInfo: tId=" + qv::GetMacAddress() + ";nt=9;tt=9;tm=" + credentials().osText +
                             ";v=2.0.0.6;la=zh_CN;bp=;tmn=PC";
    return line.substr(0, longest);
}

} // namespace iot
