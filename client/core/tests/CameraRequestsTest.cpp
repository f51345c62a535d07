#include "SessionTest.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "core/devices/DeviceStatusHelper.h"
#include "globals/OutsideImage.h"

#include <Footage/Mp4Check.h>

#include <QBuffer>
#include <QDir>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>

namespace {

class CameraRequests : public SessionTest
{
protected:
    void select(StoreNodeType type, const QString &storeId, const QString &deviceId = {})
    {
        store_node node;
        node.info.type = type;
        node.info.storeId = storeId;
        node.info.device.deviceId = deviceId;
        data->slotStoreIdChange(node);
    }

    bool isFollowed(const QString &deviceId)
    {
        bool isListed = false;
        QObject receiver;
        QObject::connect(data, &QvDataCore::signalGetGroupDeviceList, &receiver,
                         [&](const QString &, const iot::bms::GetStarCameraListResp &response) {
                             for (const auto &followed : response.data().resultlist())
                                 isListed |= followed.mac() == deviceId.toStdString();
                         });
        onWorker([&] { data->RequestSgDevList(false, "1", nullptr); });
        return isListed;
    }

    const QString camera = "WW24011202";
};

} // namespace

TEST_F(CameraRequests, LookACameraOfEachFamilyUp)
{
    QSignalSpy updates(data, &QvDataCore::signalUpdateDeviceStatus);
    const std::tuple<const char *, int, const char *> cameras[] = {{"WW24011101", 0, "macs"},
                                                                   {"WW24014001", 1, "macs"},
                                                                   {"WW24011304", 2, "serialNos"},
                                                                   {"WW24011107", 3, "serialNos"},
                                                                   {"WW24014006", 4, "serialNos"}};
    for (const auto &[id, family, parameter] : cameras) {
        SCOPED_TRACE(id);
        EXPECT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        EXPECT_NE(service.requests("api/v1/cameras").back().query.find(parameter), std::string::npos);
        EXPECT_EQ(device(id)->type, family);
        EXPECT_TRUE(waitFor([&, id = id] { return device(id)->isOnline(); }));
        EXPECT_EQ(store("branch")->location.get(), device(id)->branchLocation.get());
    }
    EXPECT_TRUE(waitFor([&] { return updates.count() == 2 * 5; })); // again when the online state is known

    EXPECT_TRUE(data->RequestCameraInfoBySerialNos("unknown", "", DEVICE_FACTORY_UNSET));
    EXPECT_EQ(requestCount("api/v1/cameras"), 5 + 2);
    service.addFault("api/v1/cameras", {Fault::CutOff});
    EXPECT_FALSE(data->RequestCameraInfoBySerialNos("WW24011101", "", DEVICE_FACTORY_OWN));
    EXPECT_TRUE(device("WW24011101")->isOnline());
    EXPECT_EQ(updates.count(), 2 * 5);

    QString deviceId;
    data->RequestCameraBySerialNo("unknown", &deviceId);
    EXPECT_EQ(deviceId, "");
    data->RequestCameraBySerialNo("SN11202", &deviceId);
    EXPECT_EQ(deviceId, camera);
    EXPECT_EQ(device(deviceId)->getBranchId(), "112");
    EXPECT_TRUE(waitFor([&] { return device(deviceId)->isOnline(); }));
}

TEST_F(CameraRequests, PrepareALiveViewWithoutWhatItCanDoWithout)
{
    const char *const secondFamily = "WW24011107";
    DeviceStatusHelper helper;
    data->RequestCameraInfoBySerialNos(secondFamily, "", DEVICE_FACTORY_UNSET);
    ASSERT_EQ(helper.getDeviceDetailInfo(secondFamily), 0);
    service.silence({"api/v1/cameras/refreshJxDeviceJwToken"});
    QElapsedTimer elapsed;
    elapsed.start();
    EXPECT_EQ(helper.getDeviceDetailInfo(secondFamily), 0);
    EXPECT_LT(elapsed.elapsed(), 5000);
    service.silence({});
}

TEST_F(CameraRequests, LookACameraUpWhileTheServiceOfItsFamilyIsSilent)
{
    service.silence({"gb/"});
    QElapsedTimer elapsed;
    elapsed.start();
    EXPECT_TRUE(data->RequestCameraInfoBySerialNos("WW24014001", "", DEVICE_FACTORY_GB));
    EXPECT_LT(elapsed.elapsed(), 5000);
    EXPECT_EQ(device("WW24014001")->getBranchId(), "140");
    service.silence({});
}

TEST_F(CameraRequests, ToggleFollowingOnlyWhenTheStateIsKnown)
{
    QSignalSpy changes(data, &QvDataCore::signalResetSgDevList);
    ASSERT_FALSE(isFollowed(camera));
    data->RequestSgFollowDevice("1", camera);
    EXPECT_TRUE(isFollowed(camera));

    for (const Fault &fault : {Fault{Fault::CutOff}, Fault{Fault::Code, 0}}) { // code 0 comes without a state
        service.addFault("v1/star/getCameraStar", fault);
        data->RequestSgFollowDevice("1", camera);
        EXPECT_TRUE(isFollowed(camera));
    }

    data->RequestSgFollowDevice("1", camera);
    EXPECT_FALSE(isFollowed(camera));
    data->RequestSgFollowDevice("1", camera);
    data->RequestSgUnFollowDevice("1", camera);
    EXPECT_FALSE(isFollowed(camera));
    EXPECT_EQ(changes.count(), 4);
}

TEST_F(CameraRequests, RemoveASharedCameraByCancellingItsShare)
{
    QSignalSpy removals(data, &QvDataCore::signalSgRemoveDevice);
    data->RequestBmsStoreList("112", nullptr, true);
    service.addFault("v1/device/share/cancel", {Fault::Code, 34001});
    data->RequestSgRemoveDevice(camera, nullptr);
    EXPECT_EQ(removals.count(), 0);
    data->RequestSgRemoveDevice(camera, nullptr);
    EXPECT_EQ(requestCount("v1/device/delete"), 0);

    device("WW24011203")->setShareId("");
    data->RequestSgRemoveDevice("WW24011203", nullptr);
    EXPECT_EQ(requestCount("v1/device/delete"), 1);
    EXPECT_EQ(removals.count(), 2);
}

TEST_F(CameraRequests, GiveTheBranchsCoordinatesToACameraWithoutAny)
{
    data->RequestBmsStoreList("112", nullptr, true);
    data->UpdateCoordinate(R"({"id": "11202", "lat": "1.5", "lon": "2.5", "type": "1"})");
    data->UpdateCoordinate(R"({"id": "112", "lat": "3", "lon": "4", "type": "0"})");
    data->UpdateCoordinate(R"({"id": "112", "lat": "5", "type": "0"})");
    const QSharedPointer<DeviceInfo> notLoaded = device("not loaded");
    data->UpdateCoordinate(R"({"id": "", "lat": "6", "lon": "7", "type": "1"})");
    EXPECT_EQ(notLoaded->latitude, 0);

    select(NODE_CAMERA, "112", camera);
    EXPECT_EQ(data->GetCurrentLatitude(false), "1.500000");
    select(NODE_GROUP, "111");
    EXPECT_EQ(data->GetCurrentDeviceId(), camera);

    device("WW24011203")->latitude = 10000;
    select(NODE_CAMERA, "112", "WW24011203");
    EXPECT_EQ(data->GetCurrentLatitude(false), "3");
    EXPECT_EQ(data->GetCurrentLongitude(true), "");
    EXPECT_EQ(data->GetCurrentDeviceId(), "");

    select(NODE_BRANCH, "112");
    EXPECT_EQ(data->getCurrentStoreName(), "上海徐汇店");
    EXPECT_EQ(data->GetCurrentStoreId(), "112");
    EXPECT_EQ(data->GetManagerOrgId(), "100");
}

TEST_F(CameraRequests, ReportADownloadOnlyWhenItsFileIsThere)
{
    const QString server = QString::fromStdString(service.url()), image = server + "/thumbnails/1";
    const QTemporaryDir folder;
    const auto download = [&](const QString &url, const QString &file, bool isImage) {
        return data->RequestDownLoadFile(url.toStdWString(), folder.filePath(file).toStdWString(), isImage);
    };
    EXPECT_TRUE(download(server + "/files/3", "文件.bin", false));
    EXPECT_FALSE(download(server + "/files/missing", "文件.bin", false));
    EXPECT_FALSE(download(server + "/files/3", "no folder/file.bin", false));
    EXPECT_FALSE(download(server + "/files/3", "no image.png", true));
    EXPECT_TRUE(download(image, "image.png", true));
    EXPECT_FALSE(download(image, "image.unknown", true));
    {
        const footage::FileSizeLimit fullDisk(1);
        EXPECT_FALSE(download(server + "/files/3", "文件.bin", false)) << "the former file stays";
    }

    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), (QStringList{"image.png", "文件.bin"}));
    EXPECT_EQ(QFileInfo(folder.filePath("文件.bin")).size(), 3);
    EXPECT_FALSE(QImage(folder.filePath("image.png"), "PNG").isNull());
}

TEST_F(CameraRequests, SaveAPictureThatIsTooLargeForAThumbnail)
{
    QImage poster(2000, 2000, QImage::Format_RGB888);
    poster.fill(Qt::blue);
    QByteArray bytes;
    QBuffer buffer(&bytes);
    ASSERT_TRUE(poster.save(&buffer, "BMP") && bytes.size() > outsideImage::maxBytes);
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    QObject::connect(&server, &QTcpServer::newConnection, [&] {
        QTcpSocket *socket = server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, [&bytes, socket] {
            socket->write("HTTP/1.0 200 OK\r\n\r\n" + bytes);
            socket->disconnectFromHost();
        });
    });

    const QTemporaryDir folder;
    const QString url = QString("http://127.0.0.1:%1/poster").arg(server.serverPort()), path = folder.filePath("a.png");
    EXPECT_TRUE(data->RequestDownLoadFile(url.toStdWString(), path.toStdWString(), true));
    EXPECT_EQ(QImage(path).size(), poster.size());
}

TEST_F(CameraRequests, SaveAFileThatTheServiceHasToPrepare)
{
    const QTemporaryDir folder;
    service.addFault("thumbnails/1", {Fault::Slow, 5500}); // longer than anybody waits for a thumbnail
    const std::wstring url = QString::fromStdString(service.url() + "/thumbnails/1").toStdWString();
    EXPECT_TRUE(data->RequestDownLoadFile(url, folder.filePath("image.png").toStdWString(), true));
}
