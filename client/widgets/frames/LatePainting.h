#pragma once

#include <QTimer>
#include <QWidget>

#include <chrono>

// Large changes are made in steps, so that the client goes on answering the operator. After this time the server has
// also told a new window its final size.
constexpr std::chrono::milliseconds stepInterval(20);

// Call it together with a change to `widget` that takes long. The widget is then painted in the step after that, not in
// the same one.
inline void paintInNextStep(QWidget *widget)
{
    widget->setUpdatesEnabled(false);
    QTimer::singleShot(stepInterval, widget, [widget] { widget->setUpdatesEnabled(true); });
}
