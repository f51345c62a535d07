#pragma once

#include <QPushButton>

// For a window that shows alarms: whoever is typing when it becomes the active one, and goes on, must not press a
// button of it. Neither must a space after a click. Tab still leads to the buttons.
inline void keepStrayKeysFromButtons(QWidget *window)
{
    for (QPushButton *button : window->findChildren<QPushButton *>())
        button->setFocusPolicy(Qt::TabFocus);
    window->setFocus();
}
