#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: shows a web page that uses the JavaScript bridge. This one only remembers the URL.
class WgtMiniBlinkPlus : public UnavailablePage
{
    Q_OBJECT

public:
    using UnavailablePage::UnavailablePage;

    void loadUrl(const QString &url, bool /*suppressWaiting*/) { m_url = url; }
    QString url() const { return m_url; }

signals:
    void signalShowWindow(bool bShow);

private:
    QString m_url;
};
