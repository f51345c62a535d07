#pragma once

#include <string>

// The account under which the player module opens its sessions. All empty until somebody has signed in.
struct QvPlayerEnv
{
    std::string virtualUserName;
    std::string virtualPassword;
    std::string virtualUserId;
    std::string virtualToken;
    std::string account;
    std::string loginUserName;
    std::string extra;
};
