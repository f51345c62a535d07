#pragma once

#include "support/User.h"

namespace tour {

// A page of the testbed that the client shows; its name is the one in testbed/pages/.
class WebPage
{
public:
    // Waits until the page is visible and complete.
    WebPage(User &user, const QString &name);

    // Clicks the element with this id, with the mouse.
    void click(const QString &id);

    QString text() const;

private:
    // Invalid while the page is not visible.
    QVariant evaluate(const QString &expression, QWidget **view = nullptr) const;

    User &m_user;
    const QString m_name;
};

} // namespace tour
