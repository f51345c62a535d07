/*
 * Draws PNG icons sharply on scaled screens from their "@2x" images. A plugin hands Qt this engine
 * for files that have such an image, and the engine keeps one image per mode and state. All
 * requests for pixels, whether by pixmap(), paint() or the scaled pixmap hook, end in draw(),
 * which picks an image with find() and fits it to the wanted size. Sizes in units and in pixels
 * must be kept apart: the scale turns the first into the second.
 */
#define QT_STATICPLUGIN // the plugin below is part of this library
#include "widgets/theme/PngIconEngine.h"

#include "globals/ScreenPixels.h"

#include <QApplication>
#include <QFile>
#include <QIconEnginePlugin>
#include <QPainter>
#include <QStyle>
#include <QStyleOption>
#include <QtPlugin>

namespace {

const QString doubleSuffix = "@2x.png";

} // namespace

// Qt asks it for the engine of each icon that comes from a PNG file.
class PngIcons : public QIconEnginePlugin
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QIconEngineFactoryInterface_iid FILE "PngIcons.json")

public:
    QIconEngine *create(const QString &fileName) override
    {
        const QString doubled = QString(fileName).replace(fileName.size() - 4, 4, doubleSuffix);
        // With null, Qt falls back to its own pixmap engine.
        return qApp->devicePixelRatio() > 1 && QFile::exists(doubled) ? new PngIconEngine : nullptr;
    }
};

// Qt adds the image for double scaling after the single one, whose place it takes here.
void PngIconEngine::addFile(const QString &fileName, const QSize &, QIcon::Mode mode, QIcon::State state)
{
    QPixmap image(fileName);
    // With ratio 2, an image of 48 pixels counts as 24 units.
    image.setDevicePixelRatio(fileName.endsWith(doubleSuffix) ? 2 : 1);
    addPixmap(image, mode, state);
}

void PngIconEngine::addPixmap(const QPixmap &image, QIcon::Mode mode, QIcon::State state)
{
    // An image that failed to load leaves the earlier one in place.
    if (!image.isNull())
        m_images[{mode, state}] = image;
}

QSize PngIconEngine::actualSize(const QSize &available, QIcon::Mode mode, QIcon::State state)
{
    const QSize size = sizeInUnits(find(mode, state));
    // Shrinks but never enlarges: 24 by 24 in a space of 16 by 32 gives 16 by 16.
    return size.boundedTo(available) == size ? size : size.scaled(available, Qt::KeepAspectRatio);
}

QPixmap PngIconEngine::pixmap(const QSize &size, QIcon::Mode mode, QIcon::State state)
{
    return draw(size, 1, mode, state);
}

void PngIconEngine::paint(QPainter *painter, const QRect &rect, QIcon::Mode mode, QIcon::State state)
{
    // Asks for as many pixels as the device has in the rectangle: 20 units at scale 1.5 need 30.
    const qreal scale = painter->device()->devicePixelRatioF();
    painter->drawPixmap(rect, draw(rect.size() * scale, scale, mode, state));
}

QIconEngine *PngIconEngine::clone() const
{
    return new PngIconEngine(*this);
}

void PngIconEngine::virtual_hook(int id, void *data)
{
    // The id decides what `data` points to, so each cast belongs to its own branch.
    if (id == ScaledPixmapHook) {
        auto *wish = static_cast<ScaledPixmapArgument *>(data);
        wish->pixmap = draw(wish->size, wish->scale, wish->mode, wish->state);
    } else if (id == AvailableSizesHook) {
        auto *answer = static_cast<AvailableSizesArgument *>(data);
        answer->sizes = {sizeInUnits(find(answer->mode, answer->state))};
    } else if (id == IsNullHook) {
        *static_cast<bool *>(data) = m_images.empty();
    } else {
        QIconEngine::virtual_hook(id, data);
    }
}

QPixmap PngIconEngine::find(QIcon::Mode mode, QIcon::State state) const
{
    // Goes from the exact match to ever looser ones, with the state before the mode: for Disabled
    // and On, an image for Normal and On wins over one for Disabled and Off.
    for (const auto &key :
         {std::pair(mode, state), {QIcon::Normal, state}, {mode, QIcon::Off}, {QIcon::Normal, QIcon::Off}})
        if (const auto found = m_images.find(key); found != m_images.end())
            return found->second;
    return m_images.empty() ? QPixmap() : m_images.begin()->second;
}

// The result fills `pixels` if the icon is smaller: QIcon would stretch it to that size.
QPixmap PngIconEngine::draw(const QSize &pixels, qreal scale, QIcon::Mode mode, QIcon::State state) const
{
    QPixmap image = find(mode, state);
    if (image.isNull() || pixels.isEmpty())
        return {};
    const QStyleOption option;
    // Without an image for exactly this pair, the style derives the look, such as a greyed one for
    // Disabled.
    if (mode != QIcon::Normal && !m_images.count({mode, state}))
        image = QApplication::style()->generatedIconPixmap(mode, image, &option);

    // 24 units at scale 1.5 are 36 pixels, reduced further if the request is smaller.
    QSize size = sizeInUnits(image) * scale;
    if (size.boundedTo(pixels) != size)
        size.scale(pixels, Qt::KeepAspectRatio);
    if (size != image.size())
        image = image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    // From here on the image counts in pixels. With ratio 2, the painter below would draw it at
    // half its size.
    image.setDevicePixelRatio(1);
    if (size == pixels)
        return image;

    QPixmap canvas(pixels);
    canvas.fill(Qt::transparent);
    // Centres the icon: 36 pixels on a canvas of 60 start at 12.
    QPainter(&canvas).drawPixmap((pixels.width() - size.width()) / 2, (pixels.height() - size.height()) / 2, image);
    return canvas;
}

// Registers the static plugin, without which Qt would not find it.
Q_IMPORT_PLUGIN(PngIcons)

#include "PngIconEngine.moc"
