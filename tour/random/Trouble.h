#pragma once

#include "random/Dice.h"

#include <QString>

namespace tour {

// Makes the service and the cameras misbehave, or pushes an alarm or another message. Returns what it has done.
QString makeTrouble(Dice &dice);

} // namespace tour
