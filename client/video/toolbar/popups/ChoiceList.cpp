/*
 * Builds a column of checkable buttons, one for each value, for use inside a pop-up. The value
 * serves as the button's id in m_group, through which the other methods find it again.
 */
#include "ChoiceList.h"

#include "video/toolbar/ToolbarStyle.h"
#include "widgets/FormParts.h"

#include <QPushButton>

#include <functional>

namespace {

constexpr auto styles = R"(
QFrame#fm_Background { background: white; border: 1px solid #D9E0EB; border-radius: 4px; }
QPushButton {
    background: white; color: #3D5266; font: 14px "Microsoft YaHei"; text-align: left; padding: 0 0 0 7px;
    border: none; border-radius: 1px; outline: none;
}
QPushButton:checked { background: #E3F3FF; color: #0078D4; }
QPushButton:hover { background: #26A5FF; color: #FFFFFF; })";

} // namespace

ChoiceList::ChoiceList(QWidget *parent, const char *name, const QList<int> &values,
                       QString (GlobalObj::*nameOf)(int) const)
    : QFrame(parent)
{
    setObjectName(name);
    setStyleSheet(styles);
    auto *column = form::column(form::panel(this));
    QStringList texts;
    for (const int value : values) {
        texts << std::invoke(nameOf, GlobalObj::Instance(), value);
        auto *button = form::named<QPushButton>(qPrintable(QString("pBtn_Choice%1").arg(value)), texts.last());
        button->setCheckable(true);
        button->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        column->addWidget(button);
        m_group->addButton(button, value);
    }
    // Never narrower than 60: texts 30 wide would need 48 and get 60, texts 50 wide get 68.
    setFixedWidth(std::max(60, toolbar::textWidth(texts, 14) + 18));
    resize(width(), values.size() * choiceHeight + 2);
    // The smallest value starts out checked, so the list of values must not be empty.
    check(*std::min_element(values.begin(), values.end()));
}

void ChoiceList::check(int value)
{
    // A value without a button leaves the selection as it was.
    if (QAbstractButton *button = m_group->button(value))
        button->setChecked(true);
}

void ChoiceList::checkSilently(int value)
{
    // Keeps the group's listeners from taking a selection made by the program for a choice by the
    // operator.
    const QSignalBlocker silence(m_group);
    check(value);
}

void ChoiceList::setOffered(int value, bool isOffered)
{
    // Unlike check(), this needs a value that was passed to the constructor.
    m_group->button(value)->setVisible(isOffered);
}

void ChoiceList::closePopup()
{
    if (parentWidget())
        parentWidget()->close();
}
