/*
 * Wraps a single link-like button, left-aligned in its row, and passes its click on as
 * signalWgtAdd for the owner to handle.
 */
#include "pages/alarms/offline/WgtAddBtn.h"

#include "widgets/FormParts.h"

#include <QPushButton>

WgtAddBtn::WgtAddBtn(QWidget *parent) : QWidget(parent)
{
    setObjectName("WgtAddBtn");
    auto *add = form::named<QPushButton>("pBtn_AddPhone", tr(" + 添加告警手机号"));
    form::row(this)->addWidget(add, 0, Qt::AlignLeft);
    connect(add, &QPushButton::clicked, this, &WgtAddBtn::signalWgtAdd);
}
