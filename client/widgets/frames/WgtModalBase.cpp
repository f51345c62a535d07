/*
 * Darkens the owner and holds the content in a grid whose stretch factors set its position. A
 * press on the upper strip of the content stores the grip, moves turn the pointer's position into
 * new stretch factors, and the release drops the grip. centreContent() has to run before the
 * window is shown or clicked, since the handlers use the layout and the content that it sets.
 */
#include "widgets/frames/WgtModalBase.h"

#include "widgets/frames/Translucency.h"

#include <QFrame>
#include <QGridLayout>
#include <QMouseEvent>
#include <QPainter>

namespace {

// In pixels from the top of the content: a press at y = 49 starts a drag, one at y = 50 does not.
constexpr int titleHeight = 50;

} // namespace

DimmedWindow::DimmedWindow(QWidget *parent) : QWidget(parent), m_background(new QFrame(this))
{
    setWindowFlags(windowFlags() | Qt::FramelessWindowHint | Qt::Dialog);
    makeTranslucent(this);
    setObjectName("WgtModalBase");
    resize(599, 468);
    m_background->setObjectName("fm_Background");

    auto *layout = new QGridLayout(this);
    layout->setObjectName("gridLayout");
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_background, 0, 0);
}

void DimmedWindow::centreContent(QWidget *content)
{
    m_content = content;
    content->setObjectName("m_pWgtChild");

    m_layout = new QGridLayout(m_background);
    m_layout->setObjectName("gridLayout_2");
    m_layout->setSpacing(0);
    m_layout->setContentsMargins(0, 0, 0, 0);
    // The spacers lie in rows 0 and 2 and in columns 1 and 4, around the content in row 1, which
    // spans columns 2 and 3. divideSpace() relies on these indexes.
    m_layout->addItem(new QSpacerItem(20, 0, QSizePolicy::Minimum, QSizePolicy::Expanding), 2, 2);
    m_layout->addItem(new QSpacerItem(0, 20, QSizePolicy::Expanding, QSizePolicy::Minimum), 1, 4);
    m_layout->addItem(new QSpacerItem(0, 20, QSizePolicy::Expanding, QSizePolicy::Minimum), 1, 1);
    m_layout->addItem(new QSpacerItem(20, 0, QSizePolicy::Minimum, QSizePolicy::Expanding), 0, 2);
    m_layout->addWidget(content, 1, 2, 1, 2);
}

// The space around the content. The layout keeps these proportions, also when the content's size changes.
void DimmedWindow::divideSpace(int left, int right, int above, int below)
{
    m_layout->setColumnStretch(1, left);
    m_layout->setColumnStretch(4, right);
    m_layout->setRowStretch(0, above);
    m_layout->setRowStretch(2, below);
    m_layout->invalidate();
    m_layout->activate();
}

void DimmedWindow::showEvent(QShowEvent *event)
{
    // Spontaneous show events come from the window system, for example after minimizing, and must
    // not undo a drag. With all factors at zero the expanding spacers share the space equally.
    if (!event->spontaneous())
        divideSpace(0, 0, 0, 0); // in the middle
}

void DimmedWindow::mousePressEvent(QMouseEvent *event)
{
    const QPoint grip = m_content->mapFrom(this, event->pos());
    if (event->button() == Qt::LeftButton && m_content->rect().contains(grip) && grip.y() < titleHeight)
        m_grip = grip;
}

void DimmedWindow::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_grip)
        return;
    const QPoint wanted = m_background->mapFrom(this, event->pos()) - *m_grip;
    // The bounds keep the content inside the window. With 600 pixels to spare and a wanted x of
    // 150, the columns get 150 and 450; a wanted x of 700 gives 600 and 0.
    const QSize spare = m_background->size() - m_content->size();
    const int left = qBound(0, wanted.x(), spare.width()), above = qBound(0, wanted.y(), spare.height());
    divideSpace(left, spare.width() - left, above, spare.height() - above);
}

void DimmedWindow::paintEvent(QPaintEvent *)
{
    if (parent())
        QPainter(this).fillRect(rect(), QColor(60, 60, 60, 100));
}
