#pragma once

#include "pages/web/PageLoadingSign.h"
#include "widgets/video/WgtFullScreenHelper.h"

#include <memory>
#include <string>

class MgrMiniBlink;
class QvWgtWaiting;

// Shows a web page that uses the JavaScript bridge. While it loads there is a waiting panel, which reports a page that
// doesn't come, or else only a sign.
class WgtMiniBlinkPlus : public WgtFullScreenHelper
{
    Q_OBJECT

public:
    explicit WgtMiniBlinkPlus(QWidget *parent = nullptr);

    // Does nothing while the network is down, except for "about:blank". Returns whether the page is loading.
    bool loadUrl(const QString &url, bool suppressWaiting);
    QString url() const;

    // Created on first use.
    MgrMiniBlink *getMgr();
    qint64 runJS(const std::string &script);
    void *getWebView();

public slots:
    void ChangeConfig();

signals:
    void signalShowWindow(bool bShow);

protected:
    void moveEvent(QMoveEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void setWaiting(bool isWaiting);
    void onTimeout();

    MgrMiniBlink *m_pMgrMiniBlink = nullptr;
    std::shared_ptr<QvWgtWaiting> m_pWaiting;
    bool m_isWaiting = false;
    PageLoadingSign m_loadingSign{this};
};
