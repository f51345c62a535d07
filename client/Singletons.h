#pragma once

// main calls this first, even before it sets up the log: it fixes which services the client talks to for the rest of
// the process. Tests don't call it, so that they can start their own service first.
void createFirstSingletons();
