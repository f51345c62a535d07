#include "WithPlatform.h"
#include "cloudapi/transport/tests/WrittenLog.h"
#include "records/JsonValues.h"
#include "restmgr/tools/Credentials.h"
#include "restmgr/tools/RequestTexts.h"

#include <Pennock/Folders.h>
#include <PlatformObjectStore/Bucket.h>

#include <QDateTime>
#include <QDir>
#include <QTemporaryDir>
#include <QUrlQuery>

#include <gmock/gmock.h>

#include <thread>

using testbed::Fault;

namespace {

const char tokenPath[] = "agent/loginAndCheckToken", statusPath[] = "api/assign/ddns/getStatus";
const char addressPath[] = "api/assign/ddns/getAllAddress", cloudPath[] = "api/vandrel/getcloudstate";

class SecondFamily : public WithPlatform
{
protected:
    int fetchClips(const QDate &date)
    {
        const qint64 noon = QDateTime(date, QTime(12, 0)).toMSecsSinceEpoch();
        return manager->fetchCreskGetCloudState(device, noon, noon, &clips);
    }

    const QDate day{2024, 1, 31}; // without a change to summer time
    std::vector<JxTimeSection> clips;
    std::map<QString, int> status;
    QString address = "old";
};

} // namespace

TEST_F(SecondFamily, KeepsNoTokenOfAUserWhoSignsOutMeanwhile)
{
    record->jwtoken = "old";
    service.addFault(tokenPath, {Fault::Slow, 300});
    std::thread signingOut([this] {
        while (count(tokenPath) == 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        session->clear();
    });
    QString token;
    EXPECT_EQ(manager->loginAndCheckToken(device, &token), -1);
    signingOut.join();
    EXPECT_EQ(token, "");
    EXPECT_EQ(QString(record->jwtoken), "old");
}

TEST_F(SecondFamily, PlaysAgainAfterTheSessionsTokenHasExpired)
{
    session->m_authorizationToken = "expired";
    EXPECT_EQ(manager->fetchCreskLiveAddress(device, &address), 0);
    EXPECT_TRUE(address.contains(device));

    service.addFault(tokenPath, {Fault::Code, 77}); // as for a camera that its owner has removed
    EXPECT_EQ(manager->fetchCreskLiveAddress(device, &address), -1);
    EXPECT_EQ(count("user/login/loginByThird"), 2); // the first is that of the sign-in
}

TEST_F(SecondFamily, ReportsWhichCamerasAreOnline)
{
    const QString offline = "WW24011106", other = "WW24011204";
    EXPECT_EQ(manager->fetchCreskDeviceStatus({device, offline, other}, &status), 0);
    EXPECT_EQ(status, (std::map<QString, int>{{device, 1}, {offline, 0}, {other, 1}}));
    EXPECT_EQ(count(tokenPath), 1);

    status.clear();
    service.addFault(tokenPath, {Fault::Code, 77}); // as for a camera that its owner has removed
    EXPECT_EQ(manager->fetchCreskDeviceStatus({offline, other}, &status), 0);
    EXPECT_EQ(status, (std::map<QString, int>{{offline, 0}, {other, 1}}));

    status.clear();
    EXPECT_EQ(manager->fetchCreskDeviceStatus({device}, &status), 0);
    EXPECT_EQ(status, (std::map<QString, int>{{device, 1}}));
    EXPECT_EQ(manager->fetchCreskDeviceStatus({}, &status), -1);
}

TEST_F(SecondFamily, ShowsLivePicturesByTheChosenProtocol)
{
    const QString settingsFile = QString::fromStdString(qv::GetModulePath()) + "/live_info.ini";
    const std::pair<const char *, const char *> cases[] = {
        {"rtsp", "rtsp://"}, {"rtmp", "rtmp://"}, {"RTSP", "https://"}};
    QByteArray linesMore; // a file that has changed within the same moment is read again only if its size differs
    for (const auto &[mode, start] : cases) {
        QFile file(settingsFile);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(QByteArray("[url_live]\nmode=") + mode + linesMore);
        file.close();
        linesMore += '\n';
        EXPECT_EQ(manager->fetchCreskLiveAddress(device, &address), 0);
        EXPECT_TRUE(address.startsWith(start)) << mode;
    }
    QFile::remove(settingsFile);
    EXPECT_EQ(manager->fetchCreskLiveAddress(device, &address), 0);
    EXPECT_TRUE(address.contains(".m3u8"));
}

TEST_F(SecondFamily, HasAWholeDayOfClips)
{
    ASSERT_EQ(fetchClips(day), 0);
    ASSERT_EQ(clips.size(), 1440u);
    EXPECT_EQ(service.requests("camera.recordings/").size(), 2u); // pages
    EXPECT_EQ(clips[0].startTime, QDateTime(day, QTime(0, 0, 10)).toMSecsSinceEpoch());
    EXPECT_EQ(clips[0].sourceType, JxTimeSection::InCloudStorage);
    for (const JxTimeSection &clip : clips) // also the one over midnight
        ASSERT_EQ(clip.endTime - clip.startTime, 60000);

    EXPECT_TRUE(manager->getFileRequest(clips.back().url).contains("ftyp"));
    EXPECT_EQ(manager->getFileRequest(QString(clips.back().url).replace("235910", "235810")), "");

    EXPECT_EQ(fetchClips(QDate::currentDate().addDays(1)), 0);
    EXPECT_EQ(clips.size(), 1440u);
}

TEST_F(SecondFamily, TakesOnlyClipsForClips)
{
    const auto text = [](const char *setting) { return QString::fromStdString(deployment::text(setting)); };
    const QString keyId = text("storage.accessKeyId"), secret = text("storage.secretKey");
    const Bucket bucket({url, "us-east-1", keyId, secret}, "qe-varto");
    for (const char *name : {"rec20240131070000_070100.mp4", "rec20240131070000_070.mp4",
                             "rec20240131070000_070100.jpg", "rec20240131070000_079900.mp4"})
        ASSERT_TRUE(bucket.upload(keyId + "/" + device + "/2024/01/31/" + name, TEST_DATA "/WithService.h"));

    const QJsonObject place = {{"DeviceSn", device}, {"AccessKeyId", keyId}, {"AccessSecretKey", secret},
                               {"EndPoint", url},    {"Bucket", "qe-varto"}, {"SignRegion", "us-east-1"}};
    const auto list = [&](const QJsonObject &reply) {
        const qint64 evening = QDateTime(day, QTime(23, 0)).toMSecsSinceEpoch();
        return manager->listCloudRecords(JsonObjectToString(reply, QJsonDocument::Compact), evening, clips);
    };
    EXPECT_EQ(list({{"Code", 0}, {"Data", QJsonObject{{"CloudDevices", QJsonArray{QJsonObject(), place}}}}}), 0);
    EXPECT_EQ(clips.size(), 1u);
    EXPECT_EQ(list({{"Code", 0}, {"Data", QJsonObject{{"CloudDevices", QJsonArray()}}}}), -1);
    EXPECT_EQ(list({{"Code", 0}}), -1);
    EXPECT_EQ(list({{"Code", 12}}), 12);
}

TEST_F(SecondFamily, LeavesEverythingAsItWasWhenTheServiceFails)
{
    const struct
    {
        const char *path;
        std::function<int()> ask;
    } cases[] = {
        {tokenPath, [&] { return manager->fetchCreskDeviceStatus({device}, &status); }},
        {tokenPath, [&] { return manager->fetchCreskLiveAddress(device, &address); }},
        {tokenPath, [&] { return fetchClips(day); }},
        {statusPath, [&] { return manager->fetchCreskDeviceStatus({device}, &status); }},
        {statusPath,
         [&] {
             return manager->fetchCreskDeviceStatus({device, "WW24011204"}, &status);
         }},
        {addressPath, [&] { return manager->fetchCreskLiveAddress(device, &address); }},
        {cloudPath, [&] { return fetchClips(day); }},
        {"camera.recordings/", [&] { return fetchClips(day); }},
    };
    for (const auto &c : cases) {
        for (const Fault::Kind fault : {Fault::Empty, Fault::NotJson, Fault::CutOff, Fault::Code}) {
            SCOPED_TRACE(testing::Message() << c.path << " with fault " << fault);
            service.addFault(c.path, {fault});
            EXPECT_NE(c.ask(), 0);
            EXPECT_TRUE(status.empty() && clips.empty());
            EXPECT_EQ(address, "old");
            EXPECT_FALSE(record->jwtoken.isEmpty());
        }
    }
}

// Only two of them read a day of clips, whose names and addresses keep a processor busy: on a machine that others use,
// too, the requests would exceed their five seconds.
TEST_F(SecondFamily, ServesManyThreads)
{
    std::vector<std::thread> threads;
    for (int i = 0; i < 16; ++i) {
        threads.emplace_back([this, i] {
            std::map<QString, int> found;
            QString foundAddress;
            EXPECT_EQ(manager->fetchCreskDeviceStatus({device, "WW24011204"}, &found), 0);
            EXPECT_EQ(found.size(), 2u);
            EXPECT_EQ(manager->fetchCreskLiveAddress(device, &foundAddress), 0);
            EXPECT_TRUE(foundAddress.contains(device));
            if (i % 8 != 0)
                return;
            std::vector<JxTimeSection> foundClips;
            EXPECT_EQ(manager->fetchCreskGetCloudState(device, QDateTime(day, QTime(1, 0)).toMSecsSinceEpoch(), 0,
                                                       &foundClips),
                      0);
            EXPECT_EQ(foundClips.size(), 1440u);
        });
    }
    for (std::thread &thread : threads)
        thread.join();
}

// Of the strings of all parameters, sorted, and that of the path.
TEST_F(SecondFamily, PlaysFromAddressesThatProveWhoAsks)
{
    const QString played = manager->getPlaybackUrl("https://localhost/live?a=1", device);
    const QUrlQuery query{QUrl(played)};
    QStringList texts = {"/" + device + "/playback" + GetPlatformAppKey()};
    for (const auto &[name, value] : query.queryItems(QUrl::FullyDecoded)) {
        if (name != "a" && name != "sign")
            texts.append(name + value);
    }
    texts.sort();
    EXPECT_EQ(texts.size(), 7);
    EXPECT_EQ(query.queryItemValue("sign"), Md5Hex(texts.join("")));
    EXPECT_EQ(query.queryItemValue("AuthorizationToken"), QString(session->m_authorizationToken));
}

TEST_F(SecondFamily, LeavesReportsOfCrashesInStorage)
{
    const WrittenLog log;
    EXPECT_TRUE(manager->findBucket("qe-varto"));
    EXPECT_FALSE(manager->findBucket("missing"));

    const QTemporaryDir folder;
    ASSERT_TRUE(QDir(folder.path()).mkdir(phone));
    const QString path = folder.filePath(phone + "/dump.zip");
    EXPECT_FALSE(manager->uploadDumpFile("qe-varto", path));
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("what went wrong");
    file.close();
    EXPECT_TRUE(manager->uploadDumpFile("qe-varto", path));
    EXPECT_FALSE(manager->uploadDumpFile("missing", path));

    const auto requests = service.requests("TessalySupport/Dump/" + phone.toStdString() + "/dump.zip");
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[0].body, "what went wrong");
    for (const char *line : {"Success: Bucket_Find: qe-varto", "dump.zip does not exist.", "Upload dump file success",
                             "Upload dump file failed"})
        EXPECT_THAT(log.text(), testing::HasSubstr(line));
}
