#pragma once

namespace webview {

// Keeps the engine's compositor and the GUI thread from waiting for each other for ever. Call it before the engine's
// start.
void correctFrameLocks();

} // namespace webview
