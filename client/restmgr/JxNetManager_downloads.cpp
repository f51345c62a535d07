#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Downloads.h"

namespace {

constexpr int thumbnailWidth = 350;

} // namespace

QByteArray JxNetManager::getFileRequest(const QString &url)
{
    return download(url, "JxNetManager::getFileRequest");
}

QPixmap JxNetManager::getThumbnailRequest(const QString &url, bool scale)
{
    QPixmap picture;
    picture.loadFromData(download(url, "JxNetManager::getThumbnailRequest"));
    if (!scale || picture.width() <= thumbnailWidth)
        return picture;
    return picture.scaled(thumbnailWidth, picture.height() * thumbnailWidth / picture.width(), Qt::IgnoreAspectRatio,
                          Qt::SmoothTransformation);
}
