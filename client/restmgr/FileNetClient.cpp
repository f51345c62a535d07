#include "restmgr/FileNetClient.h"

#include "globals/LogExcerpt.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/tools/Downloads.h"

#include <Tervain/Logger.h>

#include <QFile>

namespace {

const char function[] = "FileNetClient::httpRequest";

HttpResponse postFile(const QString &url, const QVariantMap &headers, const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        Log::error(function, "{} cannot read {}", __LINE__, path.toStdString());
        return {-1, 0, {}};
    }
    const QByteArray content = file.readAll(); // here, as all other requests would have to wait for a slow disk
    return postMultipart(url, headers, {{"file", "application/octet-stream", content, path}});
}

HttpResponse postJson(const QString &url, QVariantMap headers, const QVariantMap &params)
{
    headers["Content-Type"] = jsonContentType;
    return sendAndWait("POST", url, headers, JsonFromVariantMap(params, QJsonDocument::Compact));
}

} // namespace

void FileNetClient::uploadFile(const QString &filePath, QJsonObject &reply)
{
    QJsonObject result;
    httpRequest(PostJson, "v1/file/upload", {{"file", filePath}}, result, true);
    reply = result;
}

void FileNetClient::updateLogUrl(const QString &logUrl, const int &id)
{
    QJsonObject ignored;
    httpRequest(PostJson, "ms/v1/feedback/updateLogUrl", {{"id", id}, {"logUrl", logUrl}}, ignored, false);
}

int FileNetClient::httpRequest(int type, const QString &path, const QVariantMap &params, QJsonObject &reply,
                               const bool &isFile)
{
    if (type != PostJson)
        return -1;
    const QString url = BmsNetClient::buildUrl(path);
    const QVariantMap headers = buildSignHeaders(url, params, type);
    Log::info(function, "FileNetClient: {}", url.toStdString());

    const HttpResponse response =
        isFile ? postFile(url, headers, params["file"].toString()) : postJson(url, headers, params);
    if (response.error != 0)
        return response.error;
    const std::string shownBody = logExcerpt({response.body.data(), std::size_t(response.body.size())});
    Log::info(function, "FileNetClient: {}", shownBody);
    const QJsonObject object = QJsonDocument::fromJson(response.body).object();
    if (object.isEmpty()) {
        Log::error(function, "{} {}, {}", __LINE__, url.toStdString(), shownBody);
        return -1;
    }
    reply = object;
    return reply.value("code").toInt();
}

// The signature of an upload covers the parameters, which name the file, and not the multipart body.
QVariantMap FileNetClient::buildSignHeaders(const QString &url, const QVariantMap &params, int type)
{
    if (type == Json || type == PostJson)
        return BmsNetClient::buildSignedHeaders(url, params, BmsNetClient::PostJson, {});
    return BmsNetClient::buildSignedHeaders(url, {}, BmsNetClient::Get, {});
}
