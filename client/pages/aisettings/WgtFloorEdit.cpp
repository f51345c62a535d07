/*
 * Ties a line edit to one canvas label: typing changes the label at once and is announced by
 * signal, even when the label is gone.
 */
#include "pages/aisettings/WgtFloorEdit.h"

#include "widgets/FormParts.h"

#include <QGraphicsScene>
#include <QLineEdit>

WgtFloorEdit::WgtFloorEdit(Fennick::GraphicsTextItem *label, QWidget *parent) : QWidget(parent), m_label(label)
{
    auto *edit = new QLineEdit(label->geText());
    form::row(this)->addWidget(edit);
    // Connected after the initial text is in place, so that text is not announced as an edit.
    connect(edit, &QLineEdit::textChanged, this, &WgtFloorEdit::onTextChanged);
}

void WgtFloorEdit::detach()
{
    if (m_label && m_label->scene())
        m_label->scene()->removeItem(m_label);
    m_label = nullptr;
}

void WgtFloorEdit::onTextChanged(const QString &text)
{
    if (m_label)
        m_label->seText(text);
    emit floorTextChanged(text);
}
