#include "cloudapi/facade/TokenStore.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsResponse.h"
#include "restmgr/RequestGuard.h"

#include <Gorrin/TimeText.h>
#include <Tervain/Logger.h>

// What the signed-in user may do, and what a branch offers.

namespace {

QString dateOf(const QString &dateAndTime)
{
    return dateAndTime.section(' ', 0, 0);
}

void keepOrganisation(const QJsonObject &rootBranch, JxPermissionsManager &permissions)
{
    permissions.expireStatus = GetJsonInt(rootBranch, "expireStatus");
    permissions.orgCertStatus = GetJsonInt(rootBranch, "status");
    permissions.certificationDeadline = dateOf(GetJsonString(rootBranch, "certificationDeadline"));
    permissions.bizAuthority = GetJsonBool(GetJsonObject(rootBranch, "grayscaleInfo"), "biz_authority");
}

// A right that the response no longer lists is revoked.
void keepRights(const QJsonArray &rights, JxPermissionsManager &permissions)
{
    int viewStatus = 1, maySetOsd = 0, mayDownload = 0;
    bool mayView = false, hasVideoRights = false;
    QString validTime, invalidTime;
    for (const QJsonValue &item : rights) {
        const QJsonObject right = item.toObject();
        const QString code = GetJsonString(right, "code");
        hasVideoRights |= code.startsWith("video:");
        if (code == QLatin1String("video:view")) {
            viewStatus = GetJsonInt(right, "frontStatus");
            mayView = viewStatus == 1;
            validTime = Gorrin::timeText(GetJsonInt64(right, "validTime"));
            invalidTime = Gorrin::timeText(GetJsonInt64(right, "invalidTime"));
        } else if (code == QLatin1String("video:osd")) {
            maySetOsd = 1;
        } else if (code == QLatin1String("video:download")) {
            mayDownload = 1;
        }
    }
    // Each flag is written once, so that other threads never see a kept right disappear briefly.
    permissions.videoViewStatus = viewStatus;
    permissions.videoViewGranted = mayView;
    permissions.videoValidTime = validTime;
    permissions.videoInvalidTime = invalidTime;
    permissions.osdPrivilege = maySetOsd;
    permissions.downloadPrivilege = mayDownload;
    permissions.mayDownload = mayDownload || !hasVideoRights;
}

void keepUser(const QJsonObject &user, JxPermissionsManager &permissions)
{
    const QJsonObject role = GetJsonObject(user, "role");
    permissions.userId = GetJsonInt(user, "id");
    permissions.userStatus = GetJsonInt(user, "status");
    permissions.verifyDeadline = dateOf(GetJsonString(user, "verifyDeadLine"));
    keepRights(GetJsonArray(role, "privs"), permissions);
    permissions.roleId = GetJsonInt(role, "id");
    permissions.orgId = GetJsonInt(role, "orgId");
    permissions.roleName = GetJsonString(role, "name");
}

} // namespace

int BmsNetClient::fetchAllAvailablePrivs()
{
    static std::atomic<int> lastRequest{0};
    static int newestStored = 0; // used only while the guard holds off a sign-out
    const RequestGuard guard;
    const int number = ++lastRequest;
    const BmsResponse response(QueryJson, "api/v1/users/getAllAvailablePrivs");
    if (response.code() != 0)
        return response.code();
    const std::string shown = JsonObjectToString(response.json(), QJsonDocument::Indented).toStdString();
    Log::info("BmsNetClient::fetchAllAvailablePrivs", "fetchAllAvailablePrivs ret is: {}", shown);
    const QJsonObject user = GetJsonObject(response.data(), "user");
    if (user.isEmpty())
        return -1;

    JxPermissionsManager &permissions = *JxPermissionsManager::Instance();
    const QJsonArray rootBranches = GetJsonArray(response.data(), "rootBranches");
    const bool isWanted = guard.ifWanted([&] {
        if (number < newestStored) // a later request has been faster
            return;
        newestStored = number;
        if (!rootBranches.isEmpty())
            keepOrganisation(rootBranches[0].toObject(), permissions);
        keepUser(user, permissions);
    });
    return isWanted ? 0 : -1;
}

int BmsNetClient::fetchCensoringBranchCer(const QString &branchId)
{
    const RequestGuard guard;
    const BmsResponse response(QueryJson, "api/v1/branches/getCensoringBranchCert", {{"branchId", branchId}});
    if (response.codeOfData() != 0)
        return response.codeOfData();
    const std::string shown = JsonObjectToString(response.json(), QJsonDocument::Indented).toStdString();
    Log::info("BmsNetClient::fetchCensoringBranchCer", "fetchCensoringBranchCer ret is: {}", shown);
    const bool isApplicant = GetJsonInt(response.data(), "applyUserId") == QString(qv::GetCurUserId()).toInt();
    return guard.ifWanted([&] { JxPermissionsManager::Instance()->isCertApplicant = isApplicant; }) ? 0 : -1;
}

int BmsNetClient::fetchGrayscaleInfoPath(const QString &branchId)
{
    const RequestGuard guard;
    const BmsResponse response(QueryJson, "api/v1/branches/grayscaleInfo", {{"branchId", branchId}});
    if (response.codeOfData() != 0)
        return response.codeOfData();
    const std::string shown = JsonObjectToString(response.json(), QJsonDocument::Compact).toStdString();
    Log::info("BmsNetClient::fetchGrayscaleInfoPath", "fetchGrayscaleInfoPath info: {}", shown);

    const QJsonObject features = response.data();
    guard.ifWanted([&] { StoreMgr::Instance()->GetStore(branchId)->cloudMass = GetJsonBool(features, "cloud_mass"); });
    QvDataCore::Instance()->Deliver(guard, [features] {
        QvCore *const core = QvCore::Instance();
        emit core->signalEmergencyPropagation(GetJsonBool(features, "emergency_publicity"));
        emit core->signalTovrin(GetJsonBool(features, "village_message"));
        emit core->signalBrennScreen(GetJsonBool(features, "brenn_screen"));
        emit core->signalMerrowDale(GetJsonBool(features, "merrowdale_screen"));
        emit core->signalInternetScreen(GetJsonBool(features, "internet_things_screen"));
    });
    return 0;
}
