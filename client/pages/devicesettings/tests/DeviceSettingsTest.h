#pragma once

#include "core/managers/MgrDevThumbnail.h"
#include "core/tests/SessionTest.h"
#include "pages/devicesettings/MgrPcSetting.h"
#include "records/JxPermissionsManager.h"
#include "widgets/tests/MessageBoxes.h"
#include "widgets/tests/Toasts.h"

// The running settings manager and two cameras of each family.
class DeviceSettingsTest : public SessionTest
{
protected:
    const QString own = "xxxxS_025757002f47", otherOwn = "WW24011105", jx = "WW24012104", otherJx = "WW24011107";

    DeviceSettingsTest()
    {
        manager->start();
        data->GetMgrDevThumbnail()->stop();
        JxPermissionsManager::Instance()->osdPrivilege = 1;
        for (const QString &id : {own, otherOwn, jx, otherJx})
            addRecord(id);
    }

    ~DeviceSettingsTest() override { manager->stop(); }

    void addRecord(const QString &id)
    {
        const QJsonValue camera = stored(id);
        const QSharedPointer<DeviceInfo> record = device(id);
        record->type = camera["family"].toInt();
        if (isOwnFamily(record->type)) // lists of cameras may lack it
            record->serialNo = "SN" + QString::number(camera["id"].toInt());
        record->branchId = camera["branch"].toString();
        record->dcsUrl = QString::fromStdString(service.url());
        record->onlineStatus = 1;
        record->setDeviceName(camera["name"].toString().toUtf8());
        if (record->type == DEVICE_FACTORY_OWN)
            record->setDeviceToken(service.openSession().c_str());
        QPixmap snapshot(1280, 720);
        snapshot.fill(Qt::gray);
        record->thumbnail = snapshot;
    }

    void select(const QString &id) { manager->setDevice(id.toStdString(), {}, device(id)->getToken().toStdString()); }

    // Returns when the requests emitted so far have run and their results have been delivered.
    void finishRequests()
    {
        std::atomic<bool> isDone{false};
        QMetaObject::invokeMethod(manager, [&] { isDone = true; });
        ASSERT_TRUE(waitFor([&] { return isDone.load(); }));
        QCoreApplication::processEvents();
    }

    static QJsonValue json(const QString &text) { return QJsonDocument::fromJson(("[" + text + "]").toUtf8())[0]; }
    QJsonValue stored(const QString &id) const { return json(service.storedCamera(id.toStdString()).c_str()); }
    void change(const QString &id, const QString &patch)
    {
        service.changeCamera(id.toStdString(), patch.toStdString());
    }

    void storeChannel(const QString &id, const QString &members)
    {
        change(id, R"({"configuration":{"channels":{"0":{)" + members + "}}}}");
    }

    template <class Widget = QAbstractButton>
    static Widget &the(const QWidget &parent, const char *name = nullptr)
    {
        Widget *const widget = parent.findChild<Widget *>(name);
        if (!widget)
            throw std::runtime_error(std::string("there is no ") + (name ? name : typeid(Widget).name()));
        return *widget;
    }

    static QString label(const QWidget &parent, const char *name) { return the<QLabel>(parent, name).text(); }

    MgrPcSetting *const manager = MgrPcSetting::Instance();
    MessageBoxes boxes;
    Toasts toasts;
};
