/*
 * Paints items from an altered copy of the style option, and lets an editor cover the whole cell.
 */
#pragma once

#include <QStyledItemDelegate>

// Draws items without a focus frame, and selected items in their own text colour.
class NoFocusDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        QStyleOptionViewItem plain = option;
        plain.state &= ~QStyle::State_HasFocus;
        plain.palette.setColor(QPalette::HighlightedText, index.data(Qt::ForegroundRole).value<QColor>());
        QStyledItemDelegate::paint(painter, plain, index);
    }

    void updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option, const QModelIndex &) const override
    {
        // The base class would place the editor over the text area only, beside any icon.
        editor->setGeometry(option.rect);
    }
};
