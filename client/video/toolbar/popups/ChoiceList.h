#pragma once

#include "globals/GlobalObj.h"

#include <QButtonGroup>
#include <QFrame>

inline constexpr int choiceHeight = 30;

// The content of a drop-down pop-up: a column of buttons, one of them checked. A button's id is the value it stands
// for.
class ChoiceList : public QFrame
{
protected:
    // `values` from top to bottom. Each button is named "pBtn_Choice<value>".
    ChoiceList(QWidget *parent, const char *name, const QList<int> &values, QString (GlobalObj::*nameOf)(int) const);

    // Both ignore a value that has no button.
    void check(int value);
    void checkSilently(int value);

    void setOffered(int value, bool isOffered);
    void closePopup();

    QButtonGroup *const m_group = new QButtonGroup(this);
};
