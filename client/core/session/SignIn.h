#pragma once

#include "core/managers/MgrNetUser.h"

#include <string>

// The second half of a sign-in, after the organisation service has accepted the user: takes the account over, signs in
// to the player module and announces the result through QvDataCore. Any thread may call; a call may block.
class SignIn
{
public:
    void finish(const std::string &response); // BmsWebLoginResp as JSON
    void finishStoreLogin(QvStatus status);

    // After a renewal of the user's session: that of the organisation's virtual user ends as well, but is not renewed
    // with it. Returns at once; QvDataCore::signalTokensRenewed follows.
    static void renewVirtualUser();

private:
    MgrNetUser m_users;
};
