/*
 * Fetches the whole content into memory, then writes it through a QSaveFile, which leaves an
 * existing file at the path as it was until the commit. Any step that fails skips the commit, and
 * the unfinished data is discarded with the QSaveFile.
 */
#include "core/requests/FileDownload.h"

#include "globals/LogExcerpt.h"
#include "globals/OutsideImage.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/SavedFile.h"

#include <Tervain/Logger.h>

#include <QBuffer>
#include <QFileInfo>

namespace {

constexpr int bestImageQuality = 100;

bool downloadImageTo(const QString &url, QSaveFile &file)
{
    QBuffer bytes;
    bytes.setData(JxNetManager::Instance()->getFileRequest(url));
    const QImage image = outsideImage::read(bytes, bytes.size()); // posters and maps are large files
    // The file is opened only once the image is decoded. The suffix of the target's name, such as
    // png, chooses the format.
    return !image.isNull() && file.open(QIODevice::WriteOnly) &&
           image.save(&file, QFileInfo(file.fileName()).suffix().toLatin1(), bestImageQuality);
}

bool downloadBytesTo(const QString &url, QSaveFile &file)
{
    const QByteArray bytes = JxNetManager::Instance()->getFileRequest(url);
    // An empty response counts as a failure, so no empty file is saved.
    return !bytes.isEmpty() && file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size();
}

} // namespace

bool downloadFile(const QString &url, const QString &path, bool isImage)
{
    QSaveFile file(path);
    if ((isImage ? downloadImageTo(url, file) : downloadBytesTo(url, file)) && commitWhole(file))
        return true;
    Log::error("downloadFile", "{} DownLoadFile error, {}", __LINE__, withoutQuery(url));
    return false;
}
