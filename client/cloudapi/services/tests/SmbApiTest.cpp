/*
 * Exercises SmbApi against the fixture's host, checking statuses and, in most places, the replies.
 * The fixture signs in before each test body, so a test sets a login itself only where the login
 * is its subject. Calls within a test build on each other: a change is sent first and then read
 * back through another call.
 */
#include "cloudapi/services/SmbApi.h"

#include "ClientTest.h"

#include <thread>

using namespace iot;
using namespace testing;

namespace {

const char camera[] = "WW24011101";

class Store : public ClientTest
{
protected:
    // The member is built before this body runs, so the login is set on a finished client and the
    // tests start signed in.
    Store() { store.SetLogin(signIn(), userId); }

    SmbApi store{key, secret, host};
};

} // namespace

TEST_F(Store, SignsInAndOut)
{
    api::LoginSmbReq user;
    user.set_username(phone);
    user.set_password("246810");
    // The same timestamp, followed by the phone number, forms the key that decrypts the account's
    // secret below, so the two must stay equal.
    user.set_timestamp("1700000000000");
    api::LoginSmbResp session;
    EXPECT_EQ(store.LoginSmb(user, session), 0);
    EXPECT_EQ(session.data().id(), userId);
    EXPECT_NE(session.data().storevirusrlist(0).virtualuser().uid(), 0);

    // From now on the client signs with the keys of the account.
    const std::string accountSecret =
        qv::Base64Aes128CbcDecrypt(session.data().secert(), "1700000000000" + phone, deployment::text("ciphers.aesIv"));
    store.SetLogin(session.data().token(), session.data().id(), session.data().productkey(), accountSecret);
    api::GetStoreListReq request;
    api::GetStoreListResp stores;
    EXPECT_EQ(store.GetStoreList(request, stores), 0);
    EXPECT_EQ(stores.data(0).child_size(), 4);

    api::LogoutSmbReq end;
    end.set_username(phone);
    end.set_password("246810");
    api::LogoutSmbResp ended;
    EXPECT_EQ(store.LogoutSmb(end, ended), 0);
}

TEST_F(Store, SpeaksForItsOwnUserWhateverTheRequestSays)
{
    api::GetPollSettingReq request;
    request.set_client_id("another");
    request.set_token("another");
    request.set_uid("another");
    api::GetPollSettingResp tasks;
    // Stops the test on failure, because result(0) below needs a filled reply.
    ASSERT_EQ(store.GetPollSetting(request, tasks), 0);
    // The call writes into the caller's request: the foreign client_id has given way to the
    // client's own key.
    EXPECT_EQ(request.client_id(), key);

    api::GetPollSettingInfoReq id;
    id.set_id(tasks.data().result(0).id());
    api::GetPollSettingInfoResp task;
    EXPECT_EQ(store.GetPollSettingInfo(id, task), 0);
    EXPECT_EQ(task.data().devicelist_size(), tasks.data().result(0).count());
    api::DelPollSettingReq unwanted;
    unwanted.set_id(id.id());
    api::DelPollSettingResp removed;
    EXPECT_EQ(store.DelPollSetting(unwanted, removed), 0);
    // The id that was readable before the deletion is now refused, with 34001 added to
    // ServiceCode.
    EXPECT_EQ(store.GetPollSettingInfo(id, task), ServiceCode + 34001);

    // Pairs the token left in the request with a different user id, which must make the next call
    // fail.
    store.SetLogin(request.token(), "502");
    EXPECT_EQ(store.GetPollSetting(request, tasks), ServiceCode + 34102);
}

TEST_F(Store, ManagesCameras)
{
    api::UpdateDeviceNameReq name;
    name.set_deviceid(camera);
    name.set_devicename("后门");
    api::UpdateDeviceNameResp named;
    EXPECT_EQ(store.UpdateDeviceName(name, named), 0);
    api::GetDeviceInfoReq device;
    device.set_deviceid(camera);
    api::GetDeviceInfoResp devices;
    EXPECT_EQ(store.GetDeviceInfo(device, devices), 0);
    EXPECT_EQ(devices.data(0).devicename(), "后门");

    api::GroupDeviceOprReq change;
    change.set_deviceid(camera);
    api::GroupDeviceOprResp changed;
    api::GetDeviceStarReq question;
    question.set_cameraid(camera);
    api::GetDeviceStarResp isFavourite;
    api::GetGroupDeviceListReq wanted;
    api::GetGroupDeviceListResp group;
    EXPECT_EQ(store.AddDeviceToGroup(change, changed), 0);
    EXPECT_EQ(store.GetCameraStar(question, isFavourite), 0);
    EXPECT_EQ(isFavourite.data(), "1");
    EXPECT_EQ(store.DelDeviceFromGroup(change, changed), 0);
    EXPECT_EQ(store.GetGroupDeviceList(wanted, group), 0);
    // The camera added above has been taken out again, so the group must be empty.
    EXPECT_EQ(group.data_size(), 0);

    api::GetStoreLimitReq play;
    play.set_device_id(camera);
    api::GetStoreLimitResp limit;
    EXPECT_EQ(store.GetStorePlayLimit(play, limit), 0);

    api::RemoveDeviceReq unwanted;
    unwanted.set_deviceid(camera);
    unwanted.set_storeid("111");
    api::RemoveDeviceResp removed;
    EXPECT_EQ(store.RemoveDevice(unwanted, removed), 0);
    api::CancelSharReq shared;
    shared.set_deviceid("WW24011102");
    shared.set_shareid("share-11102");
    shared.set_storeid("111");
    api::CancelSharResp cancelled;
    EXPECT_EQ(store.CancelShare(shared, cancelled), 0);
    api::DeviceListByStoreReq shop;
    shop.set_storeid("111");
    api::DeviceListByStoreResp cameras;
    EXPECT_EQ(store.GetDeviceListByStore(shop, cameras), 0);
    // Counted after one camera was removed and one share cancelled, so the number depends on this
    // order.
    EXPECT_EQ(cameras.data_size(), 5);
}

TEST_F(Store, ConfiguresTheClient)
{
    api::GetClientConfigResp configuration;
    EXPECT_EQ(store.GetClientConfig(configuration), 0);
    EXPECT_GT(configuration.data().playeridletime(), 0);
    EXPECT_GT(configuration.data().exceededplaytimelimt(), 0);
    EXPECT_NE(configuration.data().operationguideurl(), "");
}

TEST_F(Store, ServesManyThreadsWhileTheUserSignsInAnew)
{
    const std::string tokens[] = {signIn(), signIn()};
    std::vector<std::thread> threads;
    for (int i = 0; i < 16; ++i) {
        // The index is captured by value because the loop goes on changing it while the thread
        // runs.
        threads.emplace_back([&, i] {
            for (int round = 0; round < 10; ++round) {
                // Neighbouring threads set different tokens in the same round, and a thread
                // switches every round: thread 3 takes tokens[1] in round 4 (7 % 2) and tokens[0]
                // in round 5.
                store.SetLogin(tokens[(i + round) % 2], userId);
                api::GetDeviceInfoReq device;
                device.set_deviceid(camera);
                api::GetDeviceInfoResp devices;
                EXPECT_EQ(store.GetDeviceInfo(device, devices), 0);
                // Another thread may sign in between the two calls, so either token is right, but
                // a mixture of them is not.
                EXPECT_TRUE(device.token() == tokens[0] || device.token() == tokens[1]);
            }
        });
    }
    // The threads use local variables by reference, so they must end before the body returns.
    // Destroying a joinable std::thread would also terminate the program.
    for (std::thread &thread : threads)
        thread.join();
}
