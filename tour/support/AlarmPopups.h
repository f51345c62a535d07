#pragma once

#include "support/User.h"

// The pop-ups of pushed alarms take no click in the first moment, which could be meant for what was there before.
namespace tour {

// A button of the pop-up for device alarms.
void clickDeviceAlarm(User &user, const char *button);

// A button of the pop-up for AI alarms.
void clickAiAlarm(User &user, const char *button);

} // namespace tour
