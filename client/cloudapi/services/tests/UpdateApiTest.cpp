/*
 * Checks both update queries, for the client itself and for cameras, with keys that are set after
 * construction and must then show up in the request that was sent.
 */
#include "cloudapi/services/UpdateApi.h"

#include "ClientTest.h"

using namespace iot;

using Updates = ClientTest;

TEST_F(Updates, AreFoundForTheClientAndForCameras)
{
    UpdateApi updates("", "", host);
    updates.SetKeys(key, secret);
    api::CheckUpdateReq client;
    client.set_os("Linux");
    client.set_bundleid("dorvik");
    client.set_clientappversion("2.2.4");
    api::CheckUpdateResp newest;
    EXPECT_EQ(updates.CheckUpdate(client, newest), 0);
    EXPECT_EQ(client.productkey(), key);
    EXPECT_EQ(newest.version(), "2.2.4");

    api::CameraInfoV2Req cameras;
    api::CameraInfoV2Resp versions;
    EXPECT_EQ(updates.GetCameraVersion(cameras, versions), 0);
    // A request without cameras succeeds with an empty list; the same request gets a camera next.
    EXPECT_EQ(versions.datalist_size(), 0);
    cameras.add_cameras()->set_cameraid("WW24011101");
    EXPECT_EQ(updates.GetCameraVersion(cameras, versions), 0);
    EXPECT_EQ(versions.datalist(0).updateinfo().currentfirmwareversion(), "5.2.1");
}
