/*
 * Derives what the signed-in user may watch, and which notice applies, from the role,
 * certification and expiry values of the permissions manager, reading them anew at each call so
 * that the answers follow a change.
 */
#include "ViewPermission.h"

#include "core/QvCore.h"
#include "records/JxPermissionsManager.h"

namespace {

using Role = JxPermissionsManager::RoleType;

constexpr int underReview = 4;

// Of an organisation's or a user's certification.
bool isUncertified(int status)
{
    return status >= 3 && status <= 6;
}

} // namespace

ViewRight currentViewRight()
{
    const JxPermissionsManager &rights = *JxPermissionsManager::Instance();
    const int role = rights.GetRoleType();
    const bool isAdmin = role == Role::Admin || role == Role::Admin_Normal;

    if (!rights.bizAuthority || role == Role::System || role == Role::Admin_System || role == Role::Admin_Special)
        return ViewRight::Full;
    if (rights.videoViewGranted && !isUncertified(rights.orgCertStatus))
        return ViewRight::Full;
    if ((isAdmin || role == Role::User) && rights.expireStatus == 0)
        return ViewRight::Full;
    // An administrator gets here with an expireStatus other than 0, as 0 has already returned Full
    // above.
    if (!rights.videoViewGranted && (role == Role::Admin_Branch || (isAdmin && rights.expireStatus == 1)))
        return ViewRight::None;
    return QvCore::Instance()->tryViewExpired ? ViewRight::None : ViewRight::Trial;
}

ViewNotice currentViewNotice()
{
    const JxPermissionsManager &rights = *JxPermissionsManager::Instance();
    // Asked before the range from 3 to 6, which contains this value too; after it, the pending
    // notice could never be returned.
    if (rights.orgCertStatus == underReview)
        return ViewNotice::OrganisationPending;
    if (isUncertified(rights.orgCertStatus))
        return ViewNotice::Organisation;
    const int role = rights.GetRoleType();
    if ((role == Role::Admin || role == Role::Admin_Normal || role == Role::Admin_Branch) &&
        isUncertified(rights.userStatus))
        return ViewNotice::Email;
    return ViewNotice::None;
}
