/*
 * Centres its direct children whenever it is shown or resized, and closes a pop-up, found by its
 * object name, on a press outside it.
 */
#include "widgets/controls/QShawdeWidget.h"

#include <QMouseEvent>

QShawdeWidget::QShawdeWidget(QWidget *parent) : QWidget(parent)
{
    setObjectName("shawdeWidget");
    setStyleSheet("QWidget#shawdeWidget{background-color:rgba(255, 255, 255, 125);}");
    setGeometry(0, 0, 1, 1);
}

void QShawdeWidget::mousePressEvent(QMouseEvent *event)
{
    for (QWidget *child : findChildren<QWidget *>("WgtQvAddDevice", Qt::FindDirectChildrenOnly))
        if (!child->geometry().adjusted(1, 1, 0, 0).contains(event->pos()))
            child->close();
}

void QShawdeWidget::centreChildren()
{
    // Deeper descendants are left out, since their positions are relative to their own parents.
    for (QWidget *child : findChildren<QWidget *>(QString(), Qt::FindDirectChildrenOnly))
        child->move((width() - child->width()) / 2, (height() - child->height()) / 2);
}
