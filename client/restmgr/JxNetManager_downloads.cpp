#include "globals/OutsideImage.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Downloads.h"

#include <QBuffer>

namespace {

constexpr int thumbnailWidth = 350;

} // namespace

QByteArray JxNetManager::getFileRequest(const QString &url)
{
    return download(url, "JxNetManager::getFileRequest");
}

QPixmap JxNetManager::getThumbnailRequest(const QString &url, bool scale)
{
    QBuffer file;
    file.setData(downloadWithStatus(url, "JxNetManager::getThumbnailRequest", outsideImage::maxBytes).body);
    const QPixmap picture = file.open(QIODevice::ReadOnly) ? QPixmap::fromImage(outsideImage::read(file)) : QPixmap();
    if (!scale || picture.width() <= thumbnailWidth)
        return picture;
    return picture.scaled(thumbnailWidth, picture.height() * thumbnailWidth / picture.width(), Qt::IgnoreAspectRatio,
                          Qt::SmoothTransformation);
}
