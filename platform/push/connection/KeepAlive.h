#pragma once

#include <string>

// Makes the system end this process's connections to a peer that has fallen silent, within 20 seconds. `peer` is a URI
// as gRPC gives it: "ipv4:127.0.0.1:443". gRPC's own pings can't do that: servers refuse more than one in five minutes.
void enableKeepAlive(const std::string &peer);
