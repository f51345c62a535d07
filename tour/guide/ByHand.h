#pragma once

namespace tour {

// Lists the windows of the tour, to be opened and tried by hand. Returns when all are closed.
int letPeopleTry();

} // namespace tour
