#pragma once

#include "records/SharedText.h"

#include <Tervain/Singleton.h>

#include <QObject>

#include <atomic>

// What the signed-in user may do. Any thread may read and write each member.
class JxPermissionsManager : public QObject, public Base::CSingleton<JxPermissionsManager>
{
    Q_OBJECT

public:
    enum RoleType { System, Admin_System, Admin, Admin_Normal, User, Admin_Branch, Admin_Video, Admin_Special };
    Q_ENUM(RoleType)

    // The RoleType of `roleName`; User for an unknown name.
    int GetRoleType() const;

    // The same as embedded pages expect it: "Admin_Branch".
    QString GetRoleTypeName() const;

    // Restores the initial values, except for `rootBranchId` and `isCertApplicant`.
    void Reset();

    std::atomic<bool> bizAuthority{false}; // the organisation's users need certification and a right to watch
    std::atomic<int> userId{0};
    std::atomic<int> orgId{0};
    std::atomic<int> roleId{0};
    SharedText roleName;
    std::atomic<int> userStatus{0}; // 3 to 6: the e-mail address awaits certification

    // The right to watch video: 1 when the user has it, the state of an application for it (4 is under review), and
    // its period as "yyyy-MM-dd hh:mm:ss".
    std::atomic<int> videoViewGranted{0};
    std::atomic<int> videoViewStatus{1};
    SharedText videoValidTime;
    SharedText videoInvalidTime;

    std::atomic<int> osdPrivilege{0};      // 1 when the user may change on-screen texts
    std::atomic<int> downloadPrivilege{0}; // 1 when the service lists the right to download recordings

    // False only when the service lists other rights to video without that one: some list none at all.
    std::atomic<bool> mayDownload{true};

    std::atomic<int> expireStatus{0};  // 1: an administrator whose grace period applies
    std::atomic<int> orgCertStatus{0}; // of the organisation's certification; 4 is under review
    SharedText certificationDeadline;  // a date, for the organisation
    SharedText verifyDeadline;         // a date, for the user
    SharedText rootBranchId;
    std::atomic<bool> isCertApplicant{false}; // this user has applied for the organisation's certification
};
