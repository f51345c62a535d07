#include "cloudapi/services/EsdApi.h"

#include "ClientTest.h"
#include "cloudapi/transport/tests/WrittenLog.h"

using namespace testing;
using namespace iot;
using testbed::Fault;

namespace {

class Devices : public ClientTest
{
protected:
    api::DeviceListItem device(const std::string &id)
    {
        api::DeviceListByUserIdReq request;
        request.set_deviceid(id);
        request.set_token(token);
        api::DeviceListByUserIdResp response;
        EXPECT_EQ(client.DeviceListByUserId(request, response), 0);
        EXPECT_TRUE(request.settingpaths().empty()) << "it may be sent again";
        EXPECT_EQ(response.devicelist_size(), 1);
        return response.devicelist_size() ? response.devicelist(0) : api::DeviceListItem();
    }

    const std::string token = signIn();
    const std::string gate = "WW24011101";
    const EsdApi client{key, secret, host, host};
};

} // namespace

TEST_F(Devices, FindsTheServicesWithTheKeyForTheStart)
{
    const auto decrypted = [](const char *setting) { return qv::DecryptWithBuiltinKey(deployment::text(setting)); };
    api::ServiceAddrReq request;
    request.set_request_id("7");
    request.mutable_request_address()->set_product_key(decrypted("productKeys.start.key"));
    request.mutable_request_address()->set_device_unique("pc_0");
    request.mutable_request_address()->set_version("2.2.4");
    api::ServiceAddrResp response;
    EXPECT_EQ(client.GetDnsList(request, response, decrypted("productKeys.start.secret")), 0);
    EXPECT_EQ(response.data().addresses().china_size(), 5);
    EXPECT_EQ(client.GetDnsList(request, response, "another"), ServiceCode + 401);
}

TEST_F(Devices, ListsADeviceWithItsNewNameAndWhatItCanDo)
{
    const api::DeviceListItem before = device(gate);
    EXPECT_EQ(before.devicename(), "正门");
    EXPECT_TRUE(before.supportvalues().support4k());
    EXPECT_TRUE(before.supportvalues().supportdetectregion());
    EXPECT_FALSE(before.supportvalues().supportremotewakeup());
    EXPECT_EQ(before.settingvalues().hdvideo(), "On");

    api::SaveJsonSettingsReq change;
    change.set_device_id(gate);
    change.set_token(token);
    change.add_attribute_list()->set_id(2066);
    change.mutable_attribute_list(0)->set_value(R"({"title":"Gate"})");
    api::SaveJsonSettingsResp saved;
    EXPECT_EQ(client.UpdateJsonSettings(change, saved), 0);

    api::UpdateDetectReq detection;
    detection.set_device_id(gate);
    detection.set_token(token);
    detection.set_status(1);
    detection.mutable_data()->add_detectlist()->add_region()->add_p(5);
    EXPECT_EQ(client.UpdateDetectInfo(detection), 0);

    const api::DeviceListItem after = device(gate);
    EXPECT_EQ(after.devicename(), "Gate");
    EXPECT_EQ(after.settingvalues().detectstatus(), 1);
    EXPECT_EQ(after.settingvalues().detectdata().detectlist(0).region(0).p(0), 5);
}

TEST_F(Devices, ListsDevicesByTheirIds)
{
    api::DeviceListByIdReq byId;
    byId.set_token(token);
    byId.add_deviceids(gate);
    byId.add_deviceids("nobody's");
    api::DeviceListResp devices;
    EXPECT_EQ(client.DeviceListById(byId, devices), 0);
    ASSERT_EQ(devices.data_size(), 1);
    EXPECT_EQ(devices.data(0).onlinestatus(), "available");
}

TEST_F(Devices, AsksForSharedDevicesInBatches)
{
    const std::string path = "pavro/sigV2/device/smb/deviceListGB";
    const struct
    {
        int ids, failingBatch;
        std::size_t requests;
        int devices;
    } cases[] = {{120, -1, 3, 120}, {120, 1, 3, 70}, {100, -1, 2, 100}, {0, -1, 0, 0}};
    std::size_t requests = 0;
    for (const auto &c : cases) {
        api::DeviceListByShareIdReq request;
        request.set_token(token);
        for (int i = 0; i < c.ids; ++i)
            request.add_shareids("share-11101");
        if (c.failingBatch == 1) {
            service.addFault(path, {Fault::Slow, 0});
            service.addFault(path, {Fault::Code, 500});
        }
        api::DeviceListResp response;
        EXPECT_EQ(client.DeviceListByShareId(request, response), 0);
        EXPECT_EQ(response.data_size(), c.devices);
        requests += c.requests;
        EXPECT_EQ(service.requests(path).size(), requests);
    }
}

TEST_F(Devices, ReadsAndChangesTheSettingsDocument)
{
    api::DeviceSettingReq request;
    request.set_deviceid(gate);
    request.set_channelno("1");
    request.set_token(token);
    api::DeviceSettingResp settings;
    EXPECT_EQ(client.GetDeviceSetting(request, settings), 0);
    EXPECT_THAT(settings.content(), HasSubstr(R"(<nightVision support="1">Auto</nightVision>)"));

    api::SaveDeviceSettingReq change;
    change.set_deviceid(gate);
    change.set_savetype("1");
    change.set_timestamp(1700000000000);
    change.set_token(token);
    change.add_paths()->set_path("profile/general/nightVision");
    change.mutable_paths(0)->set_element("<nightVision>Off</nightVision>");
    api::SaveDeviceSettingResp saved;
    EXPECT_EQ(client.SaveDeviceSetting(change, saved), 0);
    EXPECT_EQ(client.GetDeviceSetting(request, settings), 0);
    EXPECT_THAT(settings.content(), HasSubstr(R"(<nightVision support="1">Off</nightVision>)"));
}

TEST_F(Devices, TakesCareOfDevices)
{
    api::GetUtcTimeResp time;
    EXPECT_EQ(client.GetUtcTime(time), 0);
    EXPECT_FALSE(time.utc().empty());

    api::BindWiredCameraReq wired;
    wired.set_deviceid("xxxxxxxxS_S_" + gate); // a marker is left when the first is gone
    wired.set_token(token);
    wired.set_username(phone);
    api::BindWiredCameraResp bound;
    EXPECT_EQ(client.BindWiredCamera(wired, bound), 0);

    api::RebootDeviceReq restart;
    restart.set_deviceid(gate);
    restart.set_token(token);
    api::RebootDeviceResp restarted;
    EXPECT_EQ(client.RebootDevice(restart, restarted), 0);

    api::DeviceUnregistReq removal;
    removal.set_deviceid(gate);
    removal.set_productkey(key);
    removal.set_token(token);
    api::DeviceUnregistResp removed;
    EXPECT_EQ(client.DeviceUnregist(removal, removed), 0);
    EXPECT_EQ(client.RebootDevice(restart, restarted), ServiceCode + 34001) << "it is gone";
}

TEST_F(Devices, SendsNothingForNobody)
{
    api::BindWiredCameraReq wired;
    wired.set_deviceid("");
    api::BindWiredCameraResp bound;
    EXPECT_EQ(client.BindWiredCamera(wired, bound), NotSent);
    EXPECT_THAT(service.requests("pavro/oem/Fesk/bindWiredCameraInfo"), IsEmpty());

    api::UpdateDetectReq detection;
    detection.set_device_id(gate);
    detection.set_token("");
    EXPECT_EQ(client.UpdateDetectInfo(detection), NotSent);
    EXPECT_THAT(service.requests("pavro/sig/profile/saveJsonSettings"), IsEmpty());
}

TEST_F(Devices, LogsNoSecrets)
{
    const WrittenLog log;
    device(gate);
    service.addFault("pavro/service/device/deviceListApp", {Fault::NotJson});
    api::DeviceListByUserIdReq request;
    request.set_token(token);
    api::DeviceListByUserIdResp response;
    EXPECT_EQ(client.DeviceListByUserId(request, response), UnreadableReply);
    EXPECT_THAT(log.text(), HasSubstr("iot::EsdApi::DeviceListByUserId DeviceListByUserId fail,ret:2130706434"));
    for (const std::string &hidden : {token, key, secret})
        EXPECT_THAT(log.text(), Not(HasSubstr(hidden)));
}
