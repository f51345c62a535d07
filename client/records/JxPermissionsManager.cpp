#include "records/JxPermissionsManager.h"

#include <QMetaEnum>

int JxPermissionsManager::GetRoleType() const
{
    static constexpr std::pair<const char *, RoleType> roles[] = {
        {"admin-normal", Admin_Normal},   {"admin", Admin},   {"admin-system", Admin_System},
        {"admin-special", Admin_Special}, {"system", System}, {"admin-branch", Admin_Branch},
        {"admin-video", Admin_Video},
    };
    const QString name = roleName;
    for (const auto &[text, type] : roles) {
        if (name == QLatin1String(text))
            return type;
    }
    return User;
}

QString JxPermissionsManager::GetRoleTypeName() const
{
    return QMetaEnum::fromType<RoleType>().valueToKey(GetRoleType());
}

void JxPermissionsManager::Reset()
{
    bizAuthority = false;
    for (std::atomic<int> *number : {&userId, &orgId, &roleId, &userStatus, &videoViewGranted, &osdPrivilege,
                                     &downloadPrivilege, &expireStatus, &orgCertStatus})
        *number = 0;
    mayDownload = true;
    videoViewStatus = 1;
    for (SharedText *text : {&roleName, &videoValidTime, &videoInvalidTime, &certificationDeadline, &verifyDeadline})
        *text = QString();
}
