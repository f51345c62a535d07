#pragma once

namespace tour {

// Lists the windows of the tour, so that a person opens and tries them. Returns when all are closed.
int letPeopleTry();

} // namespace tour
