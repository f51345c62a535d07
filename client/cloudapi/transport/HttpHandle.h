#pragma once

#include <Brannock/CurlConnection.h>

#include <string>

namespace qv {

// A handle of the pool for one request. What is set on it must exist until the request is over.
class HttpHandle
{
public:
    explicit HttpHandle(const std::string &url) : m_handle(InvokeCurlConnection(m_isPooled))
    {
        set(CURLOPT_URL, url.c_str());
    }
    ~HttpHandle()
    {
        RevokeCurlConnection(m_handle, m_isPooled);
        curl_slist_free_all(m_headers);
    }
    HttpHandle(const HttpHandle &) = delete;
    HttpHandle &operator=(const HttpHandle &) = delete;

    template <typename Value>
    void set(CURLoption option, Value value)
    {
        curl_easy_setopt(m_handle, option, value);
    }

    // A whole line, which may have an empty value ("token:").
    void addHeader(std::string line)
    {
        // libcurl leaves out a header without a value unless it is written in this way.
        const std::size_t colon = line.find(':');
        if (colon != std::string::npos && line.find_first_not_of(' ', colon + 1) == std::string::npos)
            line.replace(colon, std::string::npos, ";");
        m_headers = curl_slist_append(m_headers, line.c_str());
        set(CURLOPT_HTTPHEADER, m_headers);
    }

    // Makes it a POST. The bytes aren't copied.
    void setBody(const char *bytes, std::size_t size)
    {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(size));
        set(CURLOPT_POSTFIELDS, bytes);
    }

    CURL *get() const { return m_handle; }

private:
    std::uint16_t m_isPooled = 0;
    CURL *const m_handle;
    curl_slist *m_headers = nullptr;
};

} // namespace qv
