#pragma once

namespace tour {

// Lists the windows of the tour, so that a person opens and tries them. Returns when the list is closed.
int letPeopleTry();

} // namespace tour
