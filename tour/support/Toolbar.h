#pragma once

#include "support/User.h"

// The toolbar under the video wall.
namespace tour {

// On the GUI thread: a control of the toolbar, visible or not.
QWidget *toolbarControl(const char *name);

// Clicks a button, through the overflow bar when it lies there.
void useToolbar(User &user, const char *name);

// Clicks beside the open pop-ups until none is left.
void closePopups(User &user);

} // namespace tour
