#pragma once

#include <QJsonObject>
#include <QVariantMap>

// Uploads files, such as log packages, to the organisation service's file store.
// Any thread may call. A call blocks until the reply is there and handles the thread's other events meanwhile.
class FileNetClient
{
public:
    enum Type { Json = 1, Form = 2, PostJson = 3 }; // only PostJson sends a request

    FileNetClient() = delete;

    // `reply` is empty when the upload failed; otherwise data.downloadUrl is the address of the file.
    static void uploadFile(const QString &filePath, QJsonObject &reply);
    static void updateLogUrl(const QString &logUrl, const int &id);

    // Returns a network error, -1 for an unreadable file or reply, or the reply's code. With `isFile`, params["file"]
    // is the path of the file to send.
    static int httpRequest(int type, const QString &path, const QVariantMap &params, QJsonObject &reply,
                           const bool &isFile);
    static QVariantMap buildSignHeaders(const QString &url, const QVariantMap &params, int type);
};
