/*
 * Scales or crops an image once, when it is set, and afterwards only paints the stored result in
 * the middle of the view. A later resize does not fit it again, so the caller has to set the image
 * anew.
 */
#include "widgets/controls/JxImageView.h"

#include "globals/ScreenPixels.h"

#include <QPainter>

namespace {

QPixmap centreOf(const QPixmap &image, const QSize &view)
{
    // A 300 by 100 image in a 100 by 100 view has 200 to spare, so the cut starts at x = 100. A
    // side shorter than the view counts as 0.
    const QSize spare = (image.size() - view).expandedTo({0, 0});
    return image.copy({QPoint(spare.width() / 2, spare.height() / 2), view});
}

QPixmap fitted(const QPixmap &image, const QSize &view, JxContentMode mode)
{
    const QSize spare = (image.size() - view).expandedTo({0, 0});
    switch (mode) {
    case JxContentModeScaleToFill:
        return image.scaled(view, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    case JxContentModeScaleAspectFit:
        return image.scaled(view, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    case JxContentModeScaleAspectFill:
        return centreOf(image.scaled(view, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation), view);
    case JxContentModeTopLeft:
        return image.copy({QPoint(0, 0), view});
    case JxContentModeTopRight:
        return image.copy({QPoint(spare.width(), 0), view});
    case JxContentModeBottomLeft:
        return image.copy({QPoint(0, spare.height()), view});
    case JxContentModeBottomRight:
        return image.copy({QPoint(spare.width(), spare.height()), view});
    case JxContentModeCenter:
        return centreOf(image, view);
    }
    return image;
}

} // namespace

void JxImageView::configImage(QPixmap map, JxContentMode model)
{
    if (!map.isNull()) {
        // Fitting is done in device pixels: at a ratio of 1.5, a 200 by 100 view asks for 300 by
        // 150. Setting the ratio afterwards makes the result draw at 200 by 100.
        map = fitted(map, size() * devicePixelRatioF(), model);
        map.setDevicePixelRatio(devicePixelRatioF());
    }
    m_image = map;
    update();
}

void JxImageView::clear()
{
    // A null image skips the fitting, and paintEvent() then draws nothing.
    configImage({});
}

void JxImageView::paintEvent(QPaintEvent *)
{
    if (m_image.isNull())
        return;
    const QSize spare = (size() - sizeInUnits(m_image)).expandedTo({0, 0});
    QPainter(this).drawPixmap(spare.width() / 2, spare.height() / 2, m_image);
}
