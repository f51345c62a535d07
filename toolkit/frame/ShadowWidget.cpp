#include <Fennick/ShadowWidget.h>

#include "ShadowImage.h"

#include <QPainter>

namespace Fennick {

ShadowWidget::ShadowWidget(int shadowSize, bool, QWidget *parent)
    : QWidget(parent), m_shadowSize(shadowSize), m_shadow(shadowSize > 0 ? renderShadow(shadowSize) : QImage())
{
    setAttribute(Qt::WA_TranslucentBackground);
    setWindowFlag(Qt::FramelessWindowHint);
    setMouseTracking(true);
}

ShadowWidget::~ShadowWidget() = default;

void ShadowWidget::paintEvent(QPaintEvent *)
{
    const NinePieces sources = cutIntoNine(m_shadow.rect(), m_shadowSize + 1);
    const NinePieces targets = cutIntoNine(rect(), m_shadowSize + 1);
    QPainter painter(this);
    for (size_t piece = 0; piece < sources.size(); ++piece) {
        const bool isCentre = piece == sources.size() / 2;
        if (!isCentre && sources[piece].isValid() && targets[piece].isValid())
            painter.drawImage(targets[piece], m_shadow, sources[piece]);
    }
}

} // namespace Fennick
