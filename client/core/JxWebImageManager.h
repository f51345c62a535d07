#pragma once

#include <QObject>
#include <QPixmap>

// Pictures of the web.
class JxWebImageManager : public QObject
{
    Q_OBJECT

public:
    // Waits up to 5 seconds. Without a picture `image` stays as it is; `size` becomes that of the file, or 0.
    static void downloadImage(const QString &url, QPixmap *image, qint64 *size);
};
