#pragma once

#include <QStyle>
#include <QVariant>
#include <QWidget>

// Sets a property that style sheets ask for, as in QPushButton[status="on"].
inline void setStyleProperty(QWidget *widget, const char *name, const QVariant &value)
{
    if (widget->property(name) == value)
        return;
    widget->setProperty(name, value);
    widget->style()->unpolish(widget);
    widget->style()->polish(widget);
    widget->update();
}
