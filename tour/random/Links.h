#pragma once

#include <QObject>
#include <QUrl>

namespace tour {

// Takes the links that the client would open in other programs.
class Links : public QObject
{
    Q_OBJECT

public:
    Links();

public slots:
    void ignore(const QUrl &) {}
};

} // namespace tour
