#include "core/JxWebImageManager.h"

#include "restmgr/tools/Downloads.h"

void JxWebImageManager::downloadImage(const QString &url, QPixmap *image, qint64 *size)
{
    const QByteArray bytes = download(url, "JxWebImageManager::downloadImage");
    QPixmap loaded;
    if (loaded.loadFromData(bytes))
        *image = loaded;
    *size = bytes.size();
}
