#include "pages/web/MgrMiniBlink.h"

#include "core/QvCore.h"

#include <PlatformWebView/EngineBinding.h>
#include <Quenby/Quenby.h>

#include <QUrl>
#include <QWidget>

MgrMiniBlink::MgrMiniBlink(QObject *parent, int windowType) : QObject(parent), m_windowType(windowType)
{
    CreateWebWindow();
    MgrMiniBlink::ConnectBridge();
}

void MgrMiniBlink::CreateWebWindow()
{
    if (auto *host = qobject_cast<QWidget *>(parent()))
        m_window.emplace(m_windowType, host, windowGeometry());
}

QRect MgrMiniBlink::windowGeometry() const
{
    const auto *host = static_cast<QWidget *>(parent());
    return m_windowType == WKE_WINDOW_TYPE_CONTROL ? host->rect() : QRect(host->pos(), host->size());
}

void MgrMiniBlink::ConnectBridge()
{
    connect(JsBridgeInst(), &Quenby::signalCloseWidget, this, &MgrMiniBlink::onCloseRequested, Qt::UniqueConnection);
    connect(JsBridgeInst(), &Quenby::signalLoadFinish, this, &MgrMiniBlink::onPageReady, Qt::UniqueConnection);
}

void MgrMiniBlink::onCloseRequested(void *view)
{
    if (!m_window || view != m_window->handle())
        return;
    HideWebWindow();
    emit signalShowWindow(false);
}

void MgrMiniBlink::onPageReady(void *view)
{
    if (!m_window || view != m_window->handle() || url() == "about:blank")
        return;
    ShowWebWindow();
    emit signalLoadFinish();
}

bool MgrMiniBlink::LoadUrl(const QString &url)
{
    const bool isLoading = LoadIfConnected(url);
    if (isLoading)
        HideWebWindow();
    return isLoading;
}

bool MgrMiniBlink::LoadIfConnected(const QString &url)
{
    if (!m_window || (url != "about:blank" && !QvCore::Instance()->CheckNetworkConnected()))
        return false;
    m_window->load(url);
    return true;
}

void MgrMiniBlink::LoadAndShow(const QString &url)
{
    if (m_window)
        m_window->load(url);
    ShowWebWindow();
}

void MgrMiniBlink::ShowWebWindow()
{
    if (!m_window)
        return;
    ResizeWebWindow();
    m_window->setVisible(true);
    emit signalShowWindow(true);
}

void MgrMiniBlink::HideWebWindow()
{
    if (m_window)
        m_window->setVisible(false);
}

void MgrMiniBlink::ResizeWebWindow()
{
    if (m_window)
        m_window->setGeometry(windowGeometry());
}

qint64 MgrMiniBlink::RunJS(const std::string &script)
{
    return m_window ? webEngine().wkeRunJS(GetWebView(), script.c_str()) : 0;
}

void MgrMiniBlink::ChangeConfig()
{
    if (m_window)
        webEngine().wkeRunJsByFrame(GetWebView(), webEngine().wkeWebFrameGetMainFrame(GetWebView()),
                                    "window.QtBridge_Call_FinishEditAlarm();", true);
}

std::string UrlEncodeUtf8(const std::string &text)
{
    return QUrl::toPercentEncoding(QString::fromStdString(text)).toStdString();
}
