#pragma once

#include "random/Random.h"

#include <QString>

namespace tour {

// Makes the service and the cameras misbehave, or pushes an alarm or another message. Returns what it has done.
QString injectFault(Random &random);

} // namespace tour
