#pragma once

#include <Fennick/Export.h>

#include <QImage>
#include <QWidget>

namespace Fennick {

// Paints a soft shadow along its edges, around whatever lies inside its contents margins.
class FENNICK_API ShadowWidget : public QWidget
{
    Q_OBJECT

public:
    // The shadow is the same whether the window can be resized or not.
    ShadowWidget(int shadowSize, bool canResize, QWidget *parent);
    ~ShadowWidget() override;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    const int m_shadowSize;
    const QImage m_shadow;
};

} // namespace Fennick
