#include "QtHeaderView.h"

#include <QIcon>
#include <QPainter>

QtHeaderView::QtHeaderView(QWidget *parent) : QHeaderView(Qt::Horizontal, parent)
{
    setSectionsClickable(true);
    connect(this, &QHeaderView::sectionClicked, this, &QtHeaderView::onHeaderClicked);
}

void QtHeaderView::paintCheckBox(QPainter *painter, const QRect &cell, bool isChecked)
{
    const QIcon box(isChecked ? ":/Assets/Qss/check-on.svg" : ":/Assets/Qss/check.svg");
    box.paint(painter, {cell.left() + 14, cell.center().y() - 6, 14, 14});
}

void QtHeaderView::onHeaderClicked(int nIndex)
{
    if (nIndex == 0)
        SetChecked(!m_isChecked);
}

void QtHeaderView::SetChecked(bool nret)
{
    m_isChecked = nret;
    viewport()->update();
}

void QtHeaderView::paintSection(QPainter *painter, const QRect &rect, int logicalIndex) const
{
    QFont font("Microsoft YaHei");
    font.setPixelSize(14);
    font.setBold(true);

    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setFont(font);
    painter->setPen(QColor(61, 82, 102));
    painter->fillRect(rect, QColor(248, 252, 255));
    painter->drawText(logicalIndex == 0 ? rect.adjusted(40, 0, 0, 0) : rect.adjusted(14, 0, -30, 0),
                      Qt::AlignLeft | Qt::AlignVCenter, model()->headerData(logicalIndex, Qt::Horizontal).toString());
    if (logicalIndex == 0)
        paintCheckBox(painter, rect, m_isChecked);
    painter->restore();
}
