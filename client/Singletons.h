#pragma once

// Main calls it before anything else, also before it sets up the log: which services the client talks to is decided
// then, and holds until it ends. Tests don't call it, so that they can start a service of their own first.
void createFirstSingletons();
