#pragma once

#include "restmgr/tools/Background.h"
