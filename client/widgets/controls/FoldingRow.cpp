/*
 * Holds two widgets in one box layout and changes its direction on each resize, depending on
 * whether their preferred widths fit.
 */
#include "widgets/controls/FoldingRow.h"

#include <QBoxLayout>

#include <algorithm>

FoldingRow::FoldingRow(QWidget *first, QWidget *second, int spacing)
    : m_first(first), m_second(second), m_layout(new QBoxLayout(QBoxLayout::LeftToRight, this))
{
    m_layout->setContentsMargins(0, 0, 0, 0);
    m_layout->setSpacing(spacing);
    m_layout->addWidget(first, 0, Qt::AlignLeft);
    m_layout->addWidget(second, 0, Qt::AlignRight);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

QSize FoldingRow::minimumSizeHint() const
{
    // The wider widget alone sets the minimum width. With the sum of both, a parent layout would
    // not make the row narrow enough to fold.
    const QMargins margins = contentsMargins();
    return {std::max(m_first->minimumSizeHint().width(), m_second->minimumSizeHint().width()) + margins.left() +
                margins.right(),
            m_layout->totalMinimumSize().height()};
}

void FoldingRow::resizeEvent(QResizeEvent *event)
{
    // With hints of 200 and 150 and a spacing of 10, a width of 360 fits and 359 folds.
    const int wanted = m_first->sizeHint().width() + m_layout->spacing() + m_second->sizeHint().width();
    const bool fits = wanted <= contentsRect().width();
    m_layout->setDirection(fits ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    m_layout->setAlignment(m_second, fits ? Qt::AlignRight : Qt::AlignLeft);
    QWidget::resizeEvent(event);
}
