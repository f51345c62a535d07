#pragma once

#include "records/SharedValue.h"

#include <QString>

using SharedText = SharedValue<QString>;
