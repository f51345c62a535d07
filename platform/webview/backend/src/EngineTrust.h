#pragma once

#include <string>

namespace webview {

// Adds the CAs of a PEM file to those that the engine knows; call it before the engine's start. Without that, each new
// connection to a server that they vouch for would fail first and be opened again, and the engine would keep nothing of
// its responses.
void trustAuthorities(const std::string &file);

} // namespace webview
