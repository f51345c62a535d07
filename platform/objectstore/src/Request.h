#pragma once

#include <PlatformOs/CurlHandle.h>

#include <QByteArray>
#include <QString>

class QFile;

// One request to a storage service. It waits for the response.
class Request
{
public:
    explicit Request(const QString &address);
    ~Request() { curl_easy_cleanup(m_handle); }
    Request(const Request &) = delete;
    Request &operator=(const Request &) = delete;

    // These return true when the service has done what was asked.
    bool get() { return send(); }
    bool head();
    bool put(QFile &file);

    const QByteArray &answer() const { return m_answer; }

private:
    bool send();

    CURL *const m_handle = os::createCurlHandle(); // may be null: libcurl then refuses whatever is done with it
    QByteArray m_answer;
};
