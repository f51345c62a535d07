#include "Request.h"

#include <Deployment/Deployment.h>

#include <QFile>

namespace {

constexpr long longestSilence = 10; // seconds
constexpr int largestAnswer = 16 * 1024 * 1024;

std::size_t appendAnswer(char *bytes, std::size_t, std::size_t count, void *answer)
{
    QByteArray &text = *static_cast<QByteArray *>(answer);
    if (text.size() + count > largestAnswer)
        return 0; // ends the transfer
    text.append(bytes, static_cast<int>(count));
    return count;
}

std::size_t readFile(char *bytes, std::size_t size, std::size_t count, void *file)
{
    const qint64 read = static_cast<QFile *>(file)->read(bytes, static_cast<qint64>(size * count));
    return read < 0 ? CURL_READFUNC_ABORT : static_cast<std::size_t>(read);
}

} // namespace

Request::Request(const QString &address)
{
    curl_easy_setopt(m_handle, CURLOPT_URL, address.toUtf8().constData());
    curl_easy_setopt(m_handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(m_handle, CURLOPT_PATH_AS_IS, 1L); // as it was signed
    curl_easy_setopt(m_handle, CURLOPT_WRITEFUNCTION, appendAnswer);
    curl_easy_setopt(m_handle, CURLOPT_WRITEDATA, &m_answer);
    curl_easy_setopt(m_handle, CURLOPT_CONNECTTIMEOUT, longestSilence);
    curl_easy_setopt(m_handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(m_handle, CURLOPT_LOW_SPEED_TIME, longestSilence);
    const std::string certificate = deployment::extraCertificateFile();
    if (!certificate.empty()) // trusted in addition to the system's CAs, which libcurl finds in their own folder
        curl_easy_setopt(m_handle, CURLOPT_CAINFO, certificate.c_str());
}

bool Request::head()
{
    curl_easy_setopt(m_handle, CURLOPT_NOBODY, 1L);
    return send();
}

bool Request::put(QFile &file)
{
    curl_easy_setopt(m_handle, CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(m_handle, CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(file.size()));
    curl_easy_setopt(m_handle, CURLOPT_READFUNCTION, readFile);
    curl_easy_setopt(m_handle, CURLOPT_READDATA, &file);
    return send();
}

bool Request::send()
{
    long status = 0;
    return curl_easy_perform(m_handle) == CURLE_OK &&
           curl_easy_getinfo(m_handle, CURLINFO_RESPONSE_CODE, &status) == CURLE_OK && status / 100 == 2;
}
