#pragma once

#include <QObject>
#include <QPointer>

// Drops the second click of a double click when the first one has closed or opened a window there: it would reach
// whatever lies there now, such as the video wall below a pop-up. Where a click has closed the pop-up of an alarm, it
// drops others for longer. Filters the events of the whole application.
class DoubleClickFilter : public QObject
{
public:
    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    QPointer<QObject> m_firstWindow; // null when it has been deleted since the click
    bool m_wasInside = false;        // a click outside a pop-up goes to the pop-up and closes it
    bool m_isDropping = false;
};
