#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// What the pages of the face library share: organisation, kind of library, and the signals between them.
class FaceManagerCenter : public QObject, public Base::CSingleton<FaceManagerCenter>
{
    Q_OBJECT

public:
    // PLACEHOLDER: it holds no organisation yet.
    void clearOrgInfo() {}
};
