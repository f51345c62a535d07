#pragma once

#include <QString>

// Lets the service's own pages call the client, and get its data. Others may only change their own window.
void applyPagePolicy();

// Whether the user's token is in a page's URL, so that trusting the page gives it nothing new.
bool carriesUserToken(const QString &url);

// Trusts the origin of a page like those of the service's own pages, as long as the object exists.
class TrustedPage
{
public:
    explicit TrustedPage(const QString &url);
    ~TrustedPage();
    TrustedPage(const TrustedPage &) = delete;
    TrustedPage &operator=(const TrustedPage &) = delete;

private:
    const QString m_origin;
};
