#pragma once

#include <QObject>
#include <QPixmap>

#include <chrono>

class QLabel;

// Images behind an http or https URL. A download takes 5 seconds at most, unless the caller gives it longer; an image
// of more than 10 MiB or 50 million pixels is refused.
class JxWebImageManager : public QObject
{
    Q_OBJECT

public:
    JxWebImageManager();

    // These wait in a nested event loop, on any thread. A failure leaves `bytes` and `image` as they were; `size`
    // becomes the number of bytes received.
    static void downloadImage(const QString &url, QByteArray *bytes,
                              std::chrono::seconds longest = std::chrono::seconds(5));
    static void downloadImage(const QString &url, QPixmap *image, qint64 *size);

    // Shows the image scaled to the label's size: the cached copy if there is one, and the downloaded one if there is
    // none or `refresh` is set. A failed download empties the label. Returns at once; of several requests for one label
    // the newest wins.
    static void showWebImageAsync(const QString &url, QLabel *label, Qt::AspectRatioMode mode, bool refresh);

    // Empties the label and drops the request that it waits for.
    static void clearWebImage(QLabel *label);

    // Where the cached copy of an image is looked for.
    static QString cacheFilePath(const QString &url);
};
