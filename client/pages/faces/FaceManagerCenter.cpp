#include "pages/faces/FaceManagerCenter.h"

#include "core/QvDataCore.h"

void FaceManagerCenter::setOrgInfo(const QString &orgId, const QString &orgName)
{
    m_orgId = orgId;
    m_orgName = orgName;
}

bool FaceManagerCenter::isOwnOrg() const
{
    return m_orgId == QvDataCore::Instance()->GetManagerOrgId();
}

bool FaceManagerCenter::isChinaRegion() const
{
    return QvDataCore::Instance()->getCurrentStoreName() == tr("China");
}
