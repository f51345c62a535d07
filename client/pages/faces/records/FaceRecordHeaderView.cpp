/*
 * Paints the header sections and turns a click on the first one into a request to select all
 * records or none. The check state is a copy for painting: a click flips it, and the page then
 * sets it again from the model through setCheckState().
 */
#include "pages/faces/records/FaceRecordHeaderView.h"

FaceRecordHeaderView::FaceRecordHeaderView(QWidget *parent) : QHeaderView(Qt::Horizontal, parent)
{
    setObjectName("FaceRecordHeaderView");
    setSectionsClickable(true);
    connect(this, &QHeaderView::sectionClicked, this, &FaceRecordHeaderView::onSectionClicked);
}

void FaceRecordHeaderView::setCheckState(bool allSelected, bool showCheckBox)
{
    m_allSelected = allSelected;
    m_showCheckBox = showCheckBox;
    viewport()->update();
}

void FaceRecordHeaderView::paintSection(QPainter *painter, const QRect &rect, int logicalIndex) const
{
    painter->save();
    m_style.prepare(painter);
    painter->fillRect(rect, QColor(242, 246, 253));
    QRect textRect = rect;
    if (logicalIndex == 0 && m_showCheckBox) {
        m_style.drawCheckBox(painter, rect, m_allSelected);
        // Keeps the text clear of the box and of a margin on both sides of it.
        textRect.adjust(2 * RecordTableStyle::boxMargin + RecordTableStyle::boxSize, 0, 0, 0);
    }
    painter->drawText(textRect, Qt::AlignCenter, model()->headerData(logicalIndex, Qt::Horizontal).toString());
    painter->restore();
}

void FaceRecordHeaderView::onSectionClicked(int logicalIndex)
{
    if (logicalIndex != 0)
        return;
    // Flipped before the signal, which has to carry the new state.
    setCheckState(!m_allSelected, m_showCheckBox);
    emit signaldidSelected(m_allSelected);
}
