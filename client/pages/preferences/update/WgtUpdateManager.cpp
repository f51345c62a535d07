#include "pages/preferences/update/WgtUpdateManager.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "globals/ClientVersion.h"
#include "pages/preferences/update/InstallerDownload.h"
#include "pages/preferences/update/WgtCheckUpdate.h"
#include "pages/preferences/update/WgtUpdateDetail.h"
#include "pages/preferences/update/WgtUpdateProgress.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "widgets/FormParts.h"

#include <Brannock/AbortableRequests.h>

#include <QStackedWidget>

WgtUpdateManager::WgtUpdateManager(QWidget *parent)
    : QWidget(parent)
    , m_pages(form::named<QStackedWidget>("stackedWidget"))
    , m_progressPage(form::named<WgtUpdateProgress>("wgtUpdateProgress"))
    , m_noUpdatePage(form::named<WgtCheckUpdate>("wgtUpdateCheck"))
    , m_detailPage(form::named<WgtUpdateDetail>("wgtUpdateDetail"))
{
    form::column(this)->addWidget(m_pages);
    m_pages->addWidget(m_progressPage);
    m_pages->addWidget(m_noUpdatePage);
    m_pages->addWidget(m_detailPage);
    setFixedSize(m_detailPage->size());
    m_noUpdatePage->setCurrentVersion(g_clientVersion);
    showCurrentPage();

    connect(m_noUpdatePage, &WgtCheckUpdate::signalClose, this, &WgtUpdateManager::signalClose);
    connect(m_progressPage, &WgtUpdateProgress::signalClose, this, &WgtUpdateManager::signalClose);
    connect(m_detailPage, &WgtUpdateDetail::signalClose, this, &WgtUpdateManager::signalClose);
    connect(this, &WgtUpdateManager::signalUpdateCheckFinish, this, &WgtUpdateManager::onCheckFinished);
    connect(m_progressPage, &WgtUpdateProgress::signalStopDownLoad, m_detailPage, &WgtUpdateDetail::slotStopDownLoad);
    connect(m_detailPage, &WgtUpdateDetail::signalStopUpdate, this, &WgtUpdateManager::showCurrentPage);
}

void WgtUpdateManager::startCheck()
{
    m_pool.start([this, guard = RequestGuard()] { checkUpdate(guard); });
}

// On the pool.
void WgtUpdateManager::checkUpdate(const RequestGuard &guard)
{
    const AbortableRequests requests([this] { return m_isClosing.load(); });
    const QJsonObject reply = BmsNetClient::checkVersionUpdate();
    const auto deliver = [this, guard, reply] {
        if (guard.isWanted())
            takeReply(reply);
    };
    QMetaObject::invokeMethod(this, deliver, Qt::QueuedConnection);
}

void WgtUpdateManager::takeReply(const QJsonObject &reply)
{
    const bool hasFailed = reply.isEmpty() || GetJsonInt(reply, "code") != 0;
    if (hasFailed)
        m_noUpdatePage->setStatus(WgtUpdateDetail::networkErrorText());

    const QJsonObject update = GetJsonObject(reply, "data");
    const QString url = GetJsonString(update, "appUrl"), latestVersion = GetJsonString(update, "latestVersion");
    const bool isAvailable = !hasFailed && !url.isEmpty() && GetJsonInt(update, "canUpdate") == 1;
    m_isUpdateOffered = isAvailable && InstallerDownload::canInstall();
    if (isAvailable && !m_isUpdateOffered)
        m_noUpdatePage->setStatus(tr("Version %1 is available. Your administrator can install it.").arg(latestVersion));
    if (m_isUpdateOffered) {
        g_bUpdateAvailable = true;
        m_detailPage->setUpdateDescription(GetJsonString(update, "updateDescription"));
        m_detailPage->setAppUrl(url);
        m_detailPage->setLatestVersion(latestVersion);
        m_detailPage->setCurrentVersion(g_clientVersion);
    }

    const bool isMandatory = m_isUpdateOffered && GetJsonInt(update, "isForce") == 1 && !s_isSigningIn &&
                             !QvDataCore::Instance()->IsUserLogin();
    m_progressPage->setForceUpdate(isMandatory);
    if (isMandatory) {
        emit QvCore::Instance()->signalForceUpdate();
        m_detailPage->slotForceUpdate(true);
    } else {
        emit signalUpdateCheckFinish();
    }
}

void WgtUpdateManager::onCheckFinished()
{
    if (QvDataCore::Instance()->IsUserLogin()) {
        emit QvDataCore::Instance()->signalUpdateCheckFinish(g_bUpdateAvailable);
        showCurrentPage();
        emit signalShowUpdateWnd();
    } else if (!s_isSigningIn) {
        QvCore::Instance()->RequestLogout(true);
    }
}

void WgtUpdateManager::showCurrentPage()
{
    m_pages->setCurrentWidget(m_isUpdateOffered ? static_cast<QWidget *>(m_detailPage) : m_noUpdatePage);
}

void WgtUpdateManager::showProgressPage()
{
    m_pages->setCurrentWidget(m_progressPage);
}

void WgtUpdateManager::setProgress(double percent)
{
    m_progressPage->slotSetProgress(percent);
}
