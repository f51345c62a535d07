#pragma once

#include "records/SharedText.h"

#include <Tervain/Singleton.h>

#include <QObject>

#include <atomic>

// What the signed-in user may do. Any thread may read and write it.
class JxPermissionsManager : public QObject, public Base::CSingleton<JxPermissionsManager>
{
    Q_OBJECT

public:
    std::atomic<bool> bizAuthority{false}; // the organisation's users need certificates and rights to watch
    std::atomic<int> userId{0};
    std::atomic<int> orgId{0};
    std::atomic<int> roleId{0};
    SharedText roleName;
    std::atomic<int> userStatus{0};

    // The right to watch: 1 when the user has it, how far an application for it has come, and from when to when it
    // holds, as "yyyy-MM-dd hh:mm:ss".
    std::atomic<int> videoViewGranted{0};
    std::atomic<int> videoViewStatus{1};
    SharedText videoValidTime;
    SharedText videoInvalidTime;

    std::atomic<int> osdPrivilege{0};      // 1 when the user may change what stands on the picture
    std::atomic<int> downloadPrivilege{0}; // 1 when the user may download recordings

    // Of the organisation's certificate and the user's. Deadlines are dates.
    std::atomic<int> expireStatus{0};
    std::atomic<int> orgCertStatus{0};
    SharedText certificationDeadline;
    SharedText verifyDeadline;
    std::atomic<bool> isCertApplicant{false}; // this user has applied for the organisation's certificate
};
