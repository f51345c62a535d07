#pragma once

namespace tour {

// Lists the windows of the tour, to open and use them by hand. Returns when all are closed.
int showWindowList();

} // namespace tour
