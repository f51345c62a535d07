/*
 * Forwards call state, login, logout and log upload to the single VoIPIntegrateMgr instance.
 */
#include "HalveskWidget.h"

#include "video/VoIPIntegrateMgr.h"

#include <PlatformVoice/Engine.h>

HalveskWidget::HalveskWidget(QWidget *parent) : QWidget(parent, Qt::Dialog | Qt::FramelessWindowHint) {}

bool HalveskWidget::isCalling() const
{
    return VoIPIntegrateMgr::Instance()->isCalling();
}

int HalveskWidget::login(const QString &appKey, const QString &appSecret, const QString &account)
{
    return VoIPIntegrateMgr::Instance()->login(appKey, appSecret, account);
}

void HalveskWidget::logout()
{
    VoIPIntegrateMgr::Instance()->logout();
}

void HalveskWidget::uploadLogFile()
{
    // The upload runs on this widget's own pool, and the log path is asked for on that thread too,
    // not on the caller's.
    m_uploads.start(
        [session = VoIPIntegrateMgr::Instance()] { session->uploadFile(QString::fromStdString(voice::logFile())); });
}
