// The right to watch video: which page the video module shows, the notices that ask for a certification, and the end of
// the one-minute trial.

#include "app/mainwindow/Orvane.h"

#include "app/mainwindow/ClientWidget.h"
#include "app/mainwindow/PageUrls.h"
#include "app/rights/AuthMessageBox.h"
#include "app/rights/WgtAuthority.h"
#include "cloudapi/facade/TokenStore.h"
#include "core/QvCore.h"
#include "core/upcalls/VideoWall.h"
#include "devicetree/polling/RunningPlan.h"
#include "pages/alarms/livepanel/DlgVideoPlay.h"
#include "pages/recordings/WgtPlayBack.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/tools/Times.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/manager/ViewPermission.h"
#include "video/wall/WgtVideoMain.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Gorrin/TimeText.h>
#include <Pennock/Pennock.h>
#include <Tervain/Logger.h>

#include <QDateTime>
#include <QTimer>

#include <chrono>

namespace {

using Role = JxPermissionsManager;
using pageurls::AuthPage;

// States of a certification or an application, as the service numbers them.
constexpr int pending = 3;
constexpr int underReview = 4;

const JxPermissionsManager &rights()
{
    return *JxPermissionsManager::Instance();
}

bool isOneOf(int value, std::initializer_list<int> values)
{
    return std::find(values.begin(), values.end(), value) != values.end();
}

bool hasRole(std::initializer_list<int> roles)
{
    return isOneOf(rights().GetRoleType(), roles);
}

bool organisationMustCertify()
{
    return isOneOf(rights().orgCertStatus, {pending, 5, 6});
}

bool lacksViewRight()
{
    return rights().bizAuthority && !rights().videoViewGranted;
}

QString deadline()
{
    return rights().certificationDeadline;
}

bool hasDeadlineAhead()
{
    return rights().expireStatus == 0 && !deadline().isEmpty();
}

} // namespace

WgtAuthority *Orvane::authorityPage() const
{
    return static_cast<WgtAuthority *>(m_pClientWidget->GetVideoMonitorClient()->page(WgtVideoMain::AuthorityPage));
}

void Orvane::showAuthorityPage(int state, const QString &text)
{
    authorityPage()->setCurrentIndex(state, text);
    m_pClientWidget->GetVideoMonitorClient()->SwitchPage(WgtVideoMain::AuthorityPage);
}

// What already plays was started with the former rights.
void Orvane::onRightsChanged()
{
    const ViewRight right = currentViewRight();
    if (right == ViewRight::None)
        stopAllVideo();
    else if (right == ViewRight::Trial)
        limitVideoToTrial();
    emit VideoManager::Instance()->signalVideoInfoChange(); // the toolbar's buttons depend on the right
    // A form that the operator is filling in stays: the rights are also asked for whenever the alarm link breaks.
    if (m_certificationRight != right)
        slotAuthShow();
}

// A trial is for live views alone: without playback, recordings and talk.
void Orvane::limitVideoToTrial()
{
    VideoManager *wall = VideoManager::Instance();
    returnToLiveView();
    bool isWatching = m_pWebPlayVideo && m_pWebPlayVideo->isVisible();
    for (int window = 0; const auto adapter = wall->getVideoCtrlAdapter(window); ++window) {
        adapter->stopRecord(VIDEO_MODE_LIVE);
        adapter->endInteraction();
        isWatching |= !wall->heldDevice(window).isEmpty();
    }
    if (isWatching)
        wall->checkTryToView();
}

void Orvane::stopAllVideo()
{
    videowall::stopEverything();
    VideoManager::Instance()->setVideoMode(VIDEO_MODE_LIVE);
    stopWebPlay();
    if (m_pPlayBack)
        m_pPlayBack->close();
}

void Orvane::slotAuthShow()
{
    m_certificationRight.reset();
    m_viewRightTimer->stop();
    endTrialWithRight();
    if (!rights().bizAuthority)
        m_pClientWidget->GetVideoMonitorClient()->SwitchPage(WgtVideoMain::VideoPage);
    else if (rights().videoViewGranted)
        showRightsWithPermission();
    else
        showRightsWithoutPermission();
}

// A user who has got the right to watch needs no trial. One that is over, or a refusal, no longer counts.
void Orvane::endTrialWithRight()
{
    if (currentViewRight() != ViewRight::Full)
        return;
    m_pTryViewTimer->stop();
    QvCore::Instance()->tryViewExpired = false;
    m_bWgvideoAuth = false;
}

// Administrators of an organisation get no trial; other users see the wall until theirs has ended.
void Orvane::showRightsWithoutPermission()
{
    const bool hasExpired = rights().expireStatus == 1;
    const bool isNewOrgAdmin = hasRole({Role::Admin_Branch});
    const bool stockOrgAdminExpire = hasRole({Role::Admin, Role::Admin_Normal}) && hasExpired;
    const bool isNewVideoAdmin = hasRole({Role::Admin_Video});
    const bool stockVideoAdminExpire = hasRole({Role::User}) && hasExpired;
    const int status = rights().videoViewStatus;
    WgtVideoMain *videoPage = m_pClientWidget->GetVideoMonitorClient();

    WgtAuthority::State state = WgtAuthority::NoPermission;
    if (isNewOrgAdmin || stockOrgAdminExpire) {
        Log::info("Orvane::slotAuthShow", "isNewOrgAdmin is {}, stockOrgAdminExpire is {}", isNewOrgAdmin,
                  stockOrgAdminExpire);
        if (status == pending) {
            state = WgtAuthority::NotValidYet;
            awaitViewRight();
        }
    } else if ((isNewVideoAdmin || stockVideoAdminExpire) && m_bWgvideoAuth) {
        Log::info("Orvane::slotAuthShow", "isNewVideoAdmin is {}, stockVideoAdminExpire is {}, WgvideoAuth is {}",
                  isNewVideoAdmin, stockVideoAdminExpire, m_bWgvideoAuth);
        if (status != underReview)
            ShowToast(ToastWarning,
                      tr("The 1-minute trial has ended. If you want to continue watching, please apply for permission "
                         "to view the video"),
                      videoPage, 5);
    } else {
        return videoPage->SwitchPage(WgtVideoMain::VideoPage);
    }

    if (status == underReview)
        showAuthorityPage(WgtAuthority::UnderReview, tr("您提交的视频查看权限仍在审核中，感谢您的理解"));
    else
        showAuthorityPage(state);
}

// The page that tells when the right begins has no button, and the rights are otherwise asked for only when they
// change.
void Orvane::awaitViewRight()
{
    using namespace std::chrono_literals;
    const QDateTime begin = QDateTime::fromString(rights().videoValidTime, Gorrin::timeFormat);
    const std::chrono::milliseconds remaining(QDateTime::currentDateTime().msecsTo(begin));
    // The service's clock may be behind.
    m_viewRightTimer->start(remaining > 0ms ? std::min<std::chrono::milliseconds>(remaining + 1s, 1h) : 1min);
}

void Orvane::showRightsWithPermission()
{
    if (rights().orgCertStatus != underReview || !m_bWgvideoAuth) {
        authorityPage()->setCurrentIndex(WgtAuthority::NoPermission);
        m_pClientWidget->GetVideoMonitorClient()->SwitchPage(WgtVideoMain::VideoPage);
        return;
    }

    Log::info("Orvane::slotAuthShow", "orgStatus is {}, WgvideoAuth is {}", underReview, m_bWgvideoAuth);
    const RequestGuard guard(this);
    RunTaskWithLoading(tr("getting data..."), m_pClientWidget->GetVideoMonitorClient(),
                       [] { BmsNetClient::fetchCensoringBranchCer(rights().rootBranchId); });
    if (guard.isWanted())
        showAuthorityPage(WgtAuthority::UnderReview,
                          rights().isCertApplicant
                              ? tr("您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解")
                              : tr("组织认证仍在审核中，请您等待审核通过后再提交视频查看权限申请，感谢您的理解和配合"));
}

// A notice that arrives while another is open is dropped, and counts as not confirmed.
bool Orvane::askToCertify(const QString &title, const QString &description, bool canCancel)
{
    if (m_pAuthMessageBox->isVisible())
        return false;
    m_pAuthMessageBox->setText(title, description);
    m_pAuthMessageBox->setConfirmText(tr("立刻认证"));
    m_pAuthMessageBox->setCancelVisible(canCancel);
    m_pAuthMessageBox->exec();
    return !m_pAuthMessageBox->isCancelled();
}

void Orvane::slotAuthMessBox_email()
{
    if (!m_bLoggedIn || m_nCurrentModule != MonitorModule || !rights().bizAuthority ||
        !hasRole({Role::Admin, Role::Admin_Normal, Role::Admin_Branch}) ||
        !isOneOf(rights().userStatus, {pending, underReview, 5, 6}))
        return;
    const QString description =
        hasDeadlineAhead()
            ? tr("尊敬的组织管理员，您好！为了您的隐私安全，请您于%1%2")
                  .arg(deadline(),
                       tr("前完成Telvarra企业邮箱认证，若逾期未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。"))
            : tr("尊敬的组织管理员，您好！为了您的隐私安全，请您完成Telvarra企业邮箱认证，若未认证将无法使用Telvarra5GQ"
                 "uorvill，感谢您的理解与配合。");
    if (askToCertify(tr("请完成企业邮箱认证"), description, true))
        slotLoadAuth(AuthPage::Email);
}

void Orvane::slotAuthMessBox_org()
{
    if (!m_bLoggedIn || m_nCurrentModule != MonitorModule || !rights().bizAuthority || !organisationMustCertify() ||
        !hasRole({Role::Admin, Role::Admin_Normal, Role::User, Role::Admin_Branch, Role::Admin_Video}))
        return;
    const QString description =
        hasDeadlineAhead()
            ? tr("尊敬的管理员，您好！为了您的隐私安全，请您于%1%2")
                  .arg(deadline(), tr("前完成组织认证，若逾期未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。"))
            : tr("尊敬的管理员，您好！为了您的隐私安全，请您完成组织认证，若未认证将无法使用Telvarra5GQuorvill，感谢您"
                 "的理解与配合。");
    if (askToCertify(tr("请完成组织认证"), description, true))
        slotLoadAuth(AuthPage::Organisation);
    else
        slotAuthMessBox_forceoOrg();
}

void Orvane::slotAuthMessBox_forceoOrg()
{
    if (lacksViewRight() && hasRole({Role::User, Role::Admin_Video}) &&
        askToCertify(
            tr("请完成组织认证"),
            tr("尊敬的管理员，您好！为保障其他客户分享到组织的视频得到合理的使用与合法的保障，根据相关法律规定，需进行"
               "组织认证请您先完成组织认证，组织认证通过后会自动为您开通视频查看权限，感谢您的理解与配合。"),
            false))
        slotLoadAuth(AuthPage::Organisation);
}

void Orvane::slotAuthMessBox_orgWait()
{
    ShowMessageBox(MessageWarning, tr("提示"),
                   tr("您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解。"), this);
}

void Orvane::slotLoadAuth(int ntype)
{
    const RequestGuard guard(this);
    if (ntype == AuthPage::ViewerApplication && !isOneOf(rights().orgCertStatus, {0, 2}) &&
        askToCertify(
            tr("请完成组织认证"),
            tr("尊敬的管理员，您好！为保障其他客户分享到组织的视频得到合理的使用与合法的保障，根据相关法律规定，需进行"
               "组织认证。请您先完成组织认证，组织认证通过后会自动为您开通视频查看权限，感谢您的理解与配合。"),
            false))
        ntype = AuthPage::Organisation;
    if (!guard.isWanted())
        return;

    const QString url = pageurls::authorisation(ntype);
    if (url.isEmpty())
        return Log::info("Orvane::slotLoadAuth", "get url is null");
    WgtVideoMain *videoPage = m_pClientWidget->GetVideoMonitorClient();
    static_cast<WgtMiniBlinkPlus *>(videoPage->page(WgtVideoMain::WebPage))->loadUrl(url, true);
    if (QvCore::Instance()->CheckNetworkConnected()) {
        m_nAuthPageType = ntype;
        m_certificationRight = currentViewRight();
        videoPage->SwitchPage(WgtVideoMain::WebPage);
    }
}

void Orvane::leaveCertification()
{
    if (m_certificationRight)
        slotAuthShow();
}

void Orvane::onCloseAuthWidget(void *view)
{
    QWidget *authorisation = m_pClientWidget->GetVideoMonitorClient()->page(WgtVideoMain::WebPage);
    if (view != static_cast<WgtMiniBlinkPlus *>(authorisation)->getWebView())
        return;
    const RequestGuard guard(this);
    RunTaskWithLoading(tr("getting data..."), m_pClientWidget->GetVideoMonitorClient(),
                       [] { BmsNetClient::fetchAllAvailablePrivs(); });
    if (!guard.isWanted())
        return;
    m_certificationRight.reset();
    emit signalPermissionsDidChanged();
    if (m_nAuthPageType == AuthPage::Email)
        slotAuthMessBox_org();
}

void Orvane::onTryToViewTimeExpire()
{
    m_pTryViewTimer->stop();
    if (currentViewRight() == ViewRight::Full)
        return slotAuthShow();
    QvCore::Instance()->tryViewExpired = true;
    emit QvCore::Instance()->signalTryToViewTimeExpire();
    stopAllVideo();
    Pennock::Instance()->DeletePlayDeviceInfos(qv::GetCurUserId()); // the next sign-in must not restore them

    if (m_pWebPlayVideo && m_nCurrentModule == BigScreenModule) {
        noticeEndOfTrial();
    } else if (m_certificationRight) {
        // The operator may be filling in the form. The page that follows it says what is missing.
        m_certificationRight = currentViewRight();
        m_bWgvideoAuth = true;
    } else {
        noticeMissingRight();
    }
}

// For the operator of a page other than the video module's, which shows how to apply.
void Orvane::noticeEndOfTrial()
{
    ShowToast(ToastWarning,
              tr("The experience time has expired. Please return to the live broadcast page to apply for permission"),
              this, 3);
}

// Says what a user without the full right to watch is missing. From then on the video page says so, too, and offers no
// trial.
void Orvane::noticeMissingRight()
{
    m_bWgvideoAuth = true;
    WaitProcessingEvents(50, 10);
    const int status = rights().orgCertStatus;
    if (!rights().videoViewGranted) {
        m_certificationRight.reset();
        if (status == pending)
            slotAuthMessBox_org();
        if (!m_certificationRight) // else the operator has chosen to certify
            slotAuthShow();
    } else if (organisationMustCertify()) {
        slotAuthMessBox_org();
    } else if (status == underReview) {
        slotAuthShow();
    }
}
