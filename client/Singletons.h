#pragma once

// Main calls it before anything else, also before it sets up the log: which services the client talks to is decided
// then, and holds until it ends.
void createFirstSingletons();
