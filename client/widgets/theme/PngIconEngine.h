#pragma once

#include <QIconEngine>

#include <map>

// Shows PNG icons at their own size at double scaling. Qt's engine compares pixels with units, and so enlarges a 12x12
// icon to 16x16 where there is room for it, as its image for double scaling has enough pixels.
class PngIconEngine : public QIconEngine
{
public:
    void addFile(const QString &fileName, const QSize &size, QIcon::Mode mode, QIcon::State state) override;
    void addPixmap(const QPixmap &image, QIcon::Mode mode, QIcon::State state) override;
    QSize actualSize(const QSize &available, QIcon::Mode mode, QIcon::State state) override;
    QPixmap pixmap(const QSize &size, QIcon::Mode mode, QIcon::State state) override;
    void paint(QPainter *painter, const QRect &rect, QIcon::Mode mode, QIcon::State state) override;
    QIconEngine *clone() const override;
    void virtual_hook(int id, void *data) override;

private:
    QPixmap find(QIcon::Mode mode, QIcon::State state) const;
    QPixmap draw(const QSize &pixels, qreal scale, QIcon::Mode mode, QIcon::State state) const;

    std::map<std::pair<QIcon::Mode, QIcon::State>, QPixmap> m_images;
};
