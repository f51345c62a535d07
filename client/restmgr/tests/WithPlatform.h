#pragma once

#include "WithService.h"
#include "core/QvDataCore.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxNetManager.h"

// A test with a signed-in user, and a camera of the second family whose region and token are known.
class WithPlatform : public WithService
{
protected:
    WithPlatform()
    {
        EXPECT_EQ(signIn(), 0);
        EXPECT_EQ(manager->loginByThird(phone, session->m_orgToken), 0);
        EXPECT_EQ(manager->fetchCameraCurrentRegions({device}), 0);
        QString token;
        EXPECT_EQ(manager->refreshDeviceJwToken(device, token), 0);
        record->serialNo = device;
        QvDataCore::Instance()->m_orgId = organisation;
    }

    int count(const char *path) const { return static_cast<int>(service.requests(path).size()); }

    const QString device = "WW24011107", organisation = "100";
    const QString url = QString::fromStdString(service.url());
    JxNetManager *manager = JxNetManager::Instance();
    QSharedPointer<DeviceInfo> record = DeviceMgr::Instance()->GetDevice(device);
};
