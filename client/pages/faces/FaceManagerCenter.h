#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// What the pages of the face library share: organisation, kind of library, and the signals between them.
class FaceManagerCenter : public QObject, public Base::CSingleton<FaceManagerCenter>
{
    Q_OBJECT

public:
    void setOrgInfo(const QString &orgId, const QString &orgName)
    {
        m_orgId = orgId;
        m_orgName = orgName;
    }
    void clearOrgInfo() { setOrgInfo({}, {}); }
    QString getOrgId() const { return m_orgId; }
    QString getOrgName() const { return m_orgName; }

private:
    QString m_orgId;
    QString m_orgName;
};
