/*
 * Keeps the colours of the labels in step with clicks and hovering. Each change sets all labels
 * anew, so no earlier highlight has to be remembered.
 */
#include "app/titlebar/CButtonGroup.h"

#include "app/titlebar/CTiltlePushButton.h"

void CButtonGroup::Init()
{
    connect(this, &QButtonGroup::idClicked, this, &CButtonGroup::HighlightIndex);
    for (CTiltlePushButton *button : titleButtons())
        connect(button, &CTiltlePushButton::signalHovered, this, &CButtonGroup::slotHovered);
}

void CButtonGroup::HighlightIndex(int index)
{
    for (CTiltlePushButton *button : titleButtons())
        button->SetTextHighlight(button->GetIndex() == index);
}

void CButtonGroup::SetButtonsVisible(bool visible)
{
    for (QAbstractButton *button : buttons())
        button->setVisible(visible);
}

void CButtonGroup::slotHovered(int index, bool bHover)
{
    // When the pointer leaves, bHover is false and only the checked button keeps its highlight.
    for (CTiltlePushButton *button : titleButtons())
        button->SetTextHighlight((bHover && button->GetIndex() == index) || button->isChecked());
    emit signalHovered(index, bHover);
}

// The cast is unchecked: no other kind of button may join the group.
QList<CTiltlePushButton *> CButtonGroup::titleButtons() const
{
    QList<CTiltlePushButton *> result;
    for (QAbstractButton *button : buttons())
        result << static_cast<CTiltlePushButton *>(button);
    return result;
}
