#pragma once

// What the client calls itself towards people and services.
inline constexpr char g_clientVersion[] = "2.2.4";
