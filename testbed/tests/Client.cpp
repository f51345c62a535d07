/*
 * Sends HTTP requests through one curl handle and returns the transfer result, the status and the
 * body. sendSigned takes the time, has signatureOf make a signature from the public key, secret,
 * time, path and content, and hands the request with these headers to send. send clears the
 * handle's options and sets them anew for each request, while the handle keeps its connection. One
 * Client therefore carries one request at a time.
 */
#include "Client.h"

#include <Deployment/Deployment.h>

#include <openssl/evp.h>

#include <chrono>

// Encrypted as deployment.json describes it.
const char *const plainKeys = R"({"ciphers": {"requestIv": "HMdfuThnAtvj9QiU"}, "productKeys": {
    "services": {"key": "75kgiLJnTXtcNoM25gV2+s==", "secret": "0kWJupxV+LZLR16e7SwY2ats3NhD1uSyY+4cvOSW/Y4="},
    "start": {"key": "GMPPTYozBBNDLNa1oqEWcA==", "secret": "3wHtWvLDho+00tQjw+JOPhITUUU4QplZfnLwcqGHKII="},
    "accounts": {"key": "dkcM+DoXKOPXbbedhLC1/w==", "secret": "qLB5qYJXOQ9+JzLTFIKVW/LQhLqWj5ePgfkdL6FNbTD="}}})";

namespace {

using Digest = std::vector<unsigned char>;

// HMAC with SHA-256, whose result is 32 bytes long. Key and data come with their sizes, because a
// key may itself be a binary digest with zero bytes in it.
Digest mac(const void *key, size_t keySize, const void *data, size_t size)
{
    Digest result(32);
    size_t length = 0;
    EVP_Q_mac(nullptr, "HMAC", nullptr, "SHA256", nullptr, key, keySize, static_cast<const unsigned char *>(data), size,
              result.data(), result.size(), &length);
    return result;
}

// curl may call this several times for one response, so it appends. Returning a number other than
// the bytes offered would make curl break off the transfer.
size_t collect(char *data, size_t size, size_t count, void *text)
{
    static_cast<std::string *>(text)->append(data, size * count);
    return size * count;
}

} // namespace

std::string signatureOf(const std::string &accessKey, const std::string &secret, const std::string &time,
                        const std::string &path, const std::string &content)
{
    // The public text is the HMAC key here and the secret is the message, not the other way round.
    // The slash is added here, so the path must come without one.
    const std::string about = accessKey + '|' + time + "|/" + path;
    const Digest key = mac(about.data(), about.size(), secret.data(), secret.size());
    Digest hash(32);
    // The second HMAC covers the hash of the content, so empty content is signed like any other.
    EVP_Q_digest(nullptr, "SHA256", nullptr, content.data(), content.size(), hash.data(), nullptr);
    std::string text;
    for (const unsigned char byte : mac(key.data(), key.size(), hash.data(), hash.size())) {
        // High half first: the byte 0xaf gives index 10, "a", and then index 15, "f".
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

Client::Client(const testbed::Service &service)
    : m_url(service.url() + "/"), m_authority(deployment::extraCertificateFile())
{
}

Answer Client::send(const std::string &method, const std::string &target, const std::string &body,
                    const std::vector<std::string> &headers)
{
    Answer answer = {};
    curl_slist *lines = nullptr;
    for (const std::string &header : headers)
        lines = curl_slist_append(lines, header.c_str());
    // Drops the options of the last request, such as its body and the pointer to its answer, but
    // keeps the open connection.
    curl_easy_reset(m_handle);
    curl_easy_setopt(m_handle, CURLOPT_URL, (m_url + target).c_str());
    curl_easy_setopt(m_handle, CURLOPT_HTTPHEADER, lines);
    curl_easy_setopt(m_handle, CURLOPT_WRITEFUNCTION, collect);
    curl_easy_setopt(m_handle, CURLOPT_WRITEDATA, &answer.body);
    curl_easy_setopt(m_handle, CURLOPT_NOSIGNAL, 1L);
    if (method != "GET")
        curl_easy_setopt(m_handle, CURLOPT_POSTFIELDS, body.c_str());
    // Replaces only the word for the method, so PUT and DELETE carry their body the way a POST
    // does.
    curl_easy_setopt(m_handle, CURLOPT_CUSTOMREQUEST, method.c_str());
    if (!m_authority.empty())
        curl_easy_setopt(m_handle, CURLOPT_CAINFO, m_authority.c_str());
    answer.result = curl_easy_perform(m_handle);
    curl_easy_getinfo(m_handle, CURLINFO_RESPONSE_CODE, &answer.status);
    // curl does not copy the list, so it has to live until the transfer has ended.
    curl_slist_free_all(lines);
    return answer;
}

Answer Client::sendSigned(const std::string &method, const std::string &path, const std::string &content,
                          std::vector<std::string> headers)
{
    using namespace std::chrono;
    const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    const std::string time = std::to_string(now);
    headers.push_back("Accept-AccessKey:" + accessKey);
    headers.push_back("Accept-Time:" + time);
    headers.push_back("Accept-Sign:" + signatureOf(accessKey, secret, time, path, content));
    // In curl's notation a semicolon sends a header without a value; "token:" with nothing behind
    // it would leave the header out.
    headers.push_back(token.empty() ? "token;" : "token:" + token);
    // A GET signs its query as the content, without the question mark: "api/v1/orgs/3001" with
    // "id=3001" is sent as "api/v1/orgs/3001?id=3001".
    if (method == "GET")
        return send(method, content.empty() ? path : path + "?" + content, "", headers);
    // Without this header curl would declare a form, which is right for the other bodies.
    if (!content.empty() && content.front() == '{')
        headers.push_back("Content-Type:application/json");
    return send(method, path, content, headers);
}
