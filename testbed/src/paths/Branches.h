#pragma once

#include "../Call.h"

namespace testbed {

// The records of the branches whose names contain `key`.
Json searchBranches(State &state, const std::string &key);

} // namespace testbed
