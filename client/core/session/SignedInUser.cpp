#include "core/session/SignedInUser.h"

#include <Tervain/Logger.h>

bool SignedInUser::mayRequest(const char *request) const
{
    if (!isSignedIn)
        Log::info(request, "Logouted,not handle finish");
    return isSignedIn;
}

void SignedInUser::clear()
{
    isSignedIn = false;
    for (SharedText *text : {&name, &virtualName, &virtualToken, &virtualProductKey, &organisationId, &organisationName,
                             &rootBranchTag, &rootBranchLocation})
        *text = QString();
    hasOfflineAlarms = false;
}
