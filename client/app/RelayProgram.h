#pragma once

// The child program that relays pushed messages to the client, and its index at the IPC host.
inline constexpr char g_relayProgram[] = "Kilbury";
inline constexpr int g_relayIndex = 0;
