#pragma once

#include "pages/web/WebMessageProcessor.h"
#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: shows a web page that exchanges messages with the client. This one only remembers the URL.
class WebViweContainer : public UnavailablePage
{
    Q_OBJECT

public:
    explicit WebViweContainer(QWidget *parent = nullptr) : UnavailablePage(parent)
    {
        connect(this, &UnavailablePage::signalClose, &m_messages, &WebMessageProcessor::signalCloseWidget);
    }

    void loadUrl(const QString &url) { m_url = url; }
    void loadPage(const QString &url) { m_url = url; }
    QString url() const { return m_url; }
    WebMessageProcessor *getMessageProcessor() { return &m_messages; }
    void setAutoResize(bool) {}
    void resizeWebView(int /*width*/, int /*height*/) {}
    void closeWebView() { m_url.clear(); }

signals:
    void signalWebView2NavigationEnd(int);
    void signalWebView2loadBlankUrlEnd();

private:
    QString m_url;
    WebMessageProcessor m_messages;
};
