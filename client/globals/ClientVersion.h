#pragma once

// The client's name and version, as shown to users and sent to services.
inline constexpr char g_clientVersion[] = "2.2.4";
