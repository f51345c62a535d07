#pragma once

#include "restmgr/faces/JxSuspectModel.h"
#include "restmgr/faces/JxSuspectType.h"

#include <Tervain/Singleton.h>

#include <QObject>
#include <QVector>

// What the face pages share: the organisation and the library that they show, and the signals between them.
// A library is "suspect" (the black list) or "white". GUI thread only: tasks take copies of the values.
class FaceManagerCenter : public QObject, public Base::CSingleton<FaceManagerCenter>
{
    Q_OBJECT

public:
    void setOrgInfo(const QString &orgId, const QString &orgName);
    void clearOrgInfo() { setOrgInfo({}, {}); }
    QString getOrgId() const { return m_orgId; }
    QString getOrgName() const { return m_orgName; }

    // The library that is shown.
    void setLibType(const QString &type) { m_libType = type; }
    QString getLibType() const { return m_libType; }

    // The library that cameras compare faces with; empty while it is unknown.
    void setEnabledBaseType(const QString &type) { m_enabledBaseType = type; }
    QString getEnabledBaseType() const { return m_enabledBaseType; }

    // Other organisations than the user's own are read-only.
    bool isOwnOrg() const;
    bool isChinaRegion() const;

    JxSuspectType *m_pCurrentType = nullptr; // selected on the library page, which owns it
    int m_photoUploads = 0;                  // under way, also after their dialog was closed

signals:
    void signalwillEditPersonName(QString personId);
    void signalfacePicturesDidUploaded(int typeId);
    void signalreloadSuspectTypes();

    // The record is valid during the emission only.
    void signalModifyPersonNameResp(int iRet, JxSuspectModel *model);
    void signalShowPersonNameModifyWgt(JxSuspectModel *model);

    // The library page takes ownership of the records. Pages count from 0.
    void signalGetSuspectTypes(QVector<JxSuspectType *> types);
    void signalGetSuspectList(int pageIndex, int total, QVector<JxSuspectModel *> persons);

private:
    QString m_orgId;
    QString m_orgName;
    QString m_libType = "suspect";
    QString m_enabledBaseType;
};
