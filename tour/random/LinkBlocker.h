#pragma once

#include <QObject>
#include <QUrl>

namespace tour {

// Takes the links that the client would open in other programs.
class LinkBlocker : public QObject
{
    Q_OBJECT

public:
    LinkBlocker();

public slots:
    void ignore(const QUrl &) {}
};

} // namespace tour
