#include "core/QvDataCore.h"

#include "cloudapi/files/Files.h"
#include "restmgr/JxNetManager.h"

#include <Tervain/Logger.h>

#include <QFileInfo>
#include <QSaveFile>
#include <QUrl>

namespace {

constexpr int bestImageQuality = 100;

bool downloadImageTo(const QString &url, QSaveFile &file)
{
    const QPixmap image = JxNetManager::GetInstance()->getThumbnailRequest(url, false);
    return !image.isNull() && file.open(QIODevice::WriteOnly) &&
           image.save(&file, QFileInfo(file.fileName()).suffix().toLatin1(), bestImageQuality);
}

bool downloadBytesTo(const QString &url, QSaveFile &file)
{
    const QByteArray bytes = JxNetManager::GetInstance()->getFileRequest(url);
    return !bytes.isEmpty() && file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size();
}

} // namespace

int QvDataCore::RequestDownLoadBigFile(std::string url, std::string fileName, qv::HttpClient::Progress progress,
                                       void *userData)
{
    Log::info("QvDataCore", "RequestDownLoadFile");
    return qv::DownloadFile(url, fileName, progress, userData);
}

void QvDataCore::CancelDownLoad()
{
    Log::info("QvDataCore", "CancelDownLoad");
    qv::CancelDownloadFile();
}

bool QvDataCore::RequestDownLoadFile(std::wstring url, std::wstring savePath, bool picture)
{
    Log::info("QvDataCore", "RequestDownLoadFile");
    const QString source = QString::fromStdWString(url);
    QSaveFile file(QString::fromStdWString(savePath));
    if ((picture ? downloadImageTo(source, file) : downloadBytesTo(source, file)) && file.commit())
        return true;
    Log::error("QvDataCore::RequestDownLoadFile", "{} DownLoadFile error, {}", __LINE__,
               QUrl(source).toString(QUrl::RemoveQuery).toStdString());
    return false;
}

bool QvDataCore::RequestDownLoadPixmap(std::string url, QPixmap *out)
{
    Log::info("QvDataCore", "RequestDownLoadPixmap");
    *out = JxNetManager::GetInstance()->getThumbnailRequest(QString::fromStdString(url), false);
    return !out->isNull();
}
