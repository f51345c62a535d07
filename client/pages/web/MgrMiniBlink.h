#pragma once

#include "pages/web/WebWindow.h"

#include <QObject>

#include <optional>
#include <string>

// Keeps a WebWindow over its parent widget: hidden while a page loads, shown when the page is ready, and hidden again
// when the page asks to close.
class MgrMiniBlink : public QObject
{
    Q_OBJECT

public:
    // `windowType` is a wkeWindowType. Without a parent there is no window.
    MgrMiniBlink(QObject *parent, int windowType);

    void CreateWebWindow();
    void DestroyWebWindow() { m_window.reset(); }
    void *GetWebView() const { return m_window ? m_window->handle() : nullptr; }
    QString url() const { return m_window ? m_window->url() : QString(); }

    // These two load nothing while the network is down, except for "about:blank", and return whether they did. The
    // first also hides the window.
    bool LoadUrl(const QString &url);
    bool LoadIfConnected(const QString &url);
    void LoadAndShow(const QString &url);

    void ShowWebWindow();
    void HideWebWindow();
    void ResizeWebWindow();

    // Web windows have no taskbar button on this desktop.
    bool SetTaskbarButton(bool) { return false; }

    // Waits for the script's value in a nested event loop.
    qint64 RunJS(const std::string &script);

    virtual void ConnectBridge();

public slots:
    // Tells the page that its alarm settings have been edited.
    void ChangeConfig();

signals:
    void signalShowWindow(bool aShow);
    void signalLoadFinish();

private:
    QRect windowGeometry() const;
    void onCloseRequested(void *view);
    void onPageReady(void *view);

    std::optional<WebWindow> m_window;
    const int m_windowType;
};

std::string UrlEncodeUtf8(const std::string &text);
