/*
 * Sends the commands for devices and face libraries to a test service and compares their results
 * with what the service has counted and stored. The fixture supplies the manager, the service and
 * the ids. Tests plant a fault, send a command, and read the state back with a getter or a request
 * count. Later steps of a test build on the state that earlier ones left, such as a threshold, a
 * video quality or a person's name, so their order matters.
 */
#include "WithPlatform.h"
#include "records/JsonValues.h"
#include "records/JxDeviceConfig.h"
#include "restmgr/faces/JxSuspectModel.h"

#include <QTemporaryDir>
#include <QTemporaryFile>

#include <fcntl.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <thread>

using testbed::Fault;

using DeviceCommands = WithPlatform;

// Each command is sent three times: accepted, refused with code 77, and answered with something
// that isn't JSON.
TEST_F(DeviceCommands, AreAcceptedAndReportARefusal)
{
    QString text;
    QJsonObject reply;
    const QJsonObject config = {{"led", false}};
    const struct
    {
        const char *path;
        std::function<int()> send;
        // Either the service's own code or a plain -1. Two commands can share a path and still
        // differ: setDeviceConfig() passes 77 on, setAiDocumentConfig() turns it into -1.
        int whenRefused;
    } commands[] = {
        {"dcs/device/keepLiveAddress", [&] { return manager->keepLiveAddress(device); }, 77},
        {"dcs/device/keepTFLiveAddress", [&] { return manager->keepTFLiveAddress(device); }, 77},
        {"dcs/device/pauseTFLive", [&] { return manager->pauseTFLive(device); }, 77},
        {"dcs/device/playTFLive", [&] { return manager->playTFLive(device, 1700000000); }, 77},
        {"dcs/device/ptzControl", [&] { return manager->setDevicePtz(device, "start", "left", "0"); }, -1},
        {"dcs/device/stopAlarm", [&] { return manager->stopDeviceAlarm(device, 1); }, 77},
        {"dcs/device/setConfig", [&] { return manager->setDeviceConfig(device, "{}"); }, 77},
        {"dcs/device/setConfig", [&] { return manager->setAiDocumentConfig(device, config); }, -1},
        {"ai/app/notifyAISwitch", [&] { return manager->notifyAiFunctionSwitch(device, phone, 1, 2); }, 77},
        {"ai/third/cloud/updateConfig", [&] { return manager->setCloudBrightKitchenConfig(device, config); }, 77},
        {"flow/pc/onlineDevice", [&] { return manager->onlineDevice(phone, "110", reply); }, 77},
        {"fusion/contentCheck/commitContent", [&] { return manager->commitContent("柳雀 & Co", &text); }, 77},
        {"ai/suspect/baseLib", [&] { return manager->setFaceBaseType("white"); }, 77},
        {"ai/healthCodeSwitch/update", [&] { return manager->setHealthCodeSwitch(organisation, 0); }, 77},
        {"ai/faceSimilarityConfig/updateThreshold",
         [&] { return manager->setFaceSimilarityThreshold(organisation, 3); }, 77},
    };
    for (const auto &command : commands) {
        SCOPED_TRACE(command.path);
        EXPECT_EQ(command.send(), 0);
        service.addFault(command.path, {Fault::Code, 77});
        EXPECT_EQ(command.send(), command.whenRefused);
        service.addFault(command.path, {Fault::NotJson});
        EXPECT_NE(command.send(), 0);
    }
    // The values accepted in the first sending outlast the refused ones: threshold 3, and switch
    // 0, which reads as false.
    EXPECT_EQ(manager->getFaceSimilarityThreshold(organisation), 3);
    EXPECT_FALSE(manager->getHealthCodeSwitch(organisation));
}

TEST_F(DeviceCommands, ChangeTheConfigurationWhateverItsStringsHold)
{
    // Quality 4 and an empty device id are refused before anything is sent, as the count of 0
    // shows.
    EXPECT_EQ(manager->setVideoQuality(device, 4), -1);
    EXPECT_EQ(manager->setDeviceConfig("", "{}"), -1);
    EXPECT_EQ(count("dcs/device/setConfig"), 0);

    EXPECT_EQ(manager->setVideoQuality(device, 3), 0);
    // Characters that a form or a second decoding would change: a plus sign could become a space
    // and %41 an A. The quotes and backslashes test the JSON escaping, and 1e30 exceeds a 64-bit
    // integer.
    const QJsonObject odd = {{"text", R"(a&b=c+%41 "\" \\+ 门)"}, {"large", 1e30}};
    EXPECT_EQ(manager->setAiDocumentConfig(device, {{"odd", odd}}), 0);
    QJsonObject reply;
    ASSERT_EQ(manager->getAiDocumentConfig(device, &reply), 0);
    EXPECT_EQ(reply.value("data")["odd"], odd);
    // Only "odd" was sent in the second change, yet quality 3, stored as "ld", is still there: the
    // configuration is merged, not replaced.
    EXPECT_EQ(reply.value("data")["channels"]["0"]["video_encoding"]["quality"], "ld");
}

TEST_F(DeviceCommands, AddAndChangePersons)
{
    constexpr int watched = 3;
    QTemporaryFile picture;
    // The blank line within the bytes must not be taken for the end of a header in the upload. The
    // flush matters because the manager reads the file by its name.
    ASSERT_TRUE(picture.open() && picture.write("\xFF\xD8\r\n\r\n") > 0 && picture.flush());
    QString message;
    const auto add = [&](const QString &path, const QString &library = "suspect") {
        return manager->addPerson(watched, path, "王 & 五", library, &message);
    };
    // A missing file and an unknown library both fail before any upload.
    EXPECT_EQ(add("/no/such/file"), -1);
    EXPECT_EQ(add(picture.fileName(), "other"), -1);
    EXPECT_EQ(count("ai/suspect/addPerson"), 0);
    service.addFault("ai/suspect/addPerson", {Fault::NotJson});
    EXPECT_EQ(add(picture.fileName()), -1);
    EXPECT_EQ(add(picture.fileName(), "white"), 34001);
    EXPECT_FALSE(message.isEmpty());
    // The refused upload is repeated with a new token, so the whole picture has to be sent a
    // second time.
    service.addFault("ai/suspect/addPerson", {Fault::WrongToken});
    EXPECT_EQ(add(picture.fileName()), 0) << "with a new token";

    const auto find = [&](const QString &name) {
        int total = 0;
        QVector<JxSuspectModel *> persons;
        manager->fetchSuspectPersonList(organisation, 0, 1, watched, name, &total, &persons, "suspect");
        // The caller owns the persons of the list. With no match value(0) gives null, which the
        // assertions below catch.
        return std::unique_ptr<JxSuspectModel>(persons.value(0));
    };
    const auto person = find("王 & 五");
    ASSERT_TRUE(person);
    person->name = "李=四";
    // An unescaped plus sign would come back as a space.
    person->phone = "+86 138";
    EXPECT_EQ(manager->modifyPerson(watched, nullptr, "suspect"), -1);
    EXPECT_EQ(manager->modifyPerson(watched, person.get(), "suspect"), 0);
    const auto changed = find("李=四");
    ASSERT_TRUE(changed);
    EXPECT_EQ(changed->phone, "+86 138");
}

TEST_F(DeviceCommands, APictureOnASlowDiskHoldsUpNoOtherRequest)
{
    const QTemporaryDir folder;
    const QString picture = folder.filePath("picture.jpg");
    // A named pipe stands in for the slow disk: whoever reads it waits for more until the last
    // writer closes it. Opening it with O_RDWR keeps a writer and, on Linux, doesn't wait for a
    // reader.
    ASSERT_EQ(mkfifo(qPrintable(picture), 0600), 0);
    const int disk = open(qPrintable(picture), O_RDWR);
    ASSERT_EQ(write(disk, "\xFF\xD8", 2), 2);
    std::thread upload([&] {
        QString message;
        EXPECT_EQ(manager->addPerson(3, picture, "王", "suspect", &message), 0);
    });
    // FIONREAD tells how many bytes are still in the pipe. At 0 the upload has taken both and is
    // waiting inside its read.
    for (int unread = 2; unread > 0; ioctl(disk, FIONREAD, &unread))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // This would hang if addPerson() held a lock that other requests need while it reads.
    EXPECT_EQ(manager->setHealthCodeSwitch(organisation, 0), 0);
    EXPECT_EQ(count("ai/suspect/addPerson"), 0);
    // Closing the pipe ends the file; without it join() would wait for ever.
    close(disk);
    upload.join();
}
