/*
 * Runs the operations of BmsNetClient as a signed-in user and compares what they return, what the
 * service received, and what they wrote into shared objects such as DeviceMgr, StoreMgr and
 * JxPermissionsManager. Those objects outlive a test, so values are read right after the call that
 * should have set them, and a changed limit is set back. Planted faults are used up in order by
 * the next requests to their path. Success has no common sign: some operations return true, others
 * 0 and one returns 200, so each check follows its own operation.
 */
#include "WithService.h"
#include "cloudapi/facade/TokenStore.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "records/ModelDeviceInfo.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsResponse.h"

#include <QDateTime>
#include <QSignalSpy>

#include <thread>

using testbed::Fault;

namespace {

// Sorted, as the service promises no order.
QStringList textsOf(const QJsonValue &list, const QString &member)
{
    QStringList texts;
    // An item without the member still adds an empty text, so a missing value shows up in a
    // comparison.
    for (const QJsonValue &item : list.toArray())
        texts.append(item.toObject()[member].toString());
    texts.sort();
    return texts;
}

QJsonObject itemWith(const QJsonValue &list, const QString &member, const QJsonValue &value)
{
    for (const QJsonValue &item : list.toArray()) {
        if (item.toObject()[member] == value)
            return item.toObject();
    }
    // Without a match the fields of the result read as 0 or as empty text, so the caller's
    // comparison fails instead of the program.
    return {};
}

// What the client does with BmsNetClient once somebody has signed in.
class OperationsTest : public WithService
{
protected:
    OperationsTest()
    {
        EXPECT_EQ(signIn(), 0);
        // Reports such as commitPlayRecord() send this id, and the check for the applicant of a
        // certificate compares with it.
        qv::SetCurUserId("501");
    }

    QJsonObject sent(const std::string &path, int index = 0) const
    {
        // The index counts the requests to this path from 0, in the order in which they came.
        return JsonObjectFromString(QString::fromStdString(service.requests(path).at(index).body));
    }

    // Another 16-character key in each request, encrypted for the organisation.
    QString makeSecurityKey()
    {
        return QString::fromStdString(
            RsaEncryptByPublicKey(generateRandomKey16().toStdString(), BmsNetClient::fetchOrgConfig().toStdString()));
    }

    QJsonObject reply;
};

} // namespace

TEST_F(OperationsTest, BrowsesTheTreeDownToTheCameras)
{
    BmsNetClient::fetchRootBranches(reply);
    // value(0) gives an empty text when no branch came, which the next check reports.
    const QString root = textsOf(reply["data"].toObject()["resultList"], "id").value(0);
    EXPECT_EQ(root, "100");
    const QString key = makeSecurityKey();
    BmsNetClient::fetchBranchChildNode(root, key, reply);
    EXPECT_EQ(textsOf(reply["resultList"], "id"), (QStringList{"110", "120", "130", "140"}));

    QString text;
    ASSERT_TRUE(BmsNetClient::fetchBranchInfo("111", text));
    EXPECT_EQ(JsonObjectFromString(text)["name"], "上海静安店");
    // The id is sent twice, in the path and as a parameter.
    EXPECT_EQ(service.requests("api/v1/branches/111").at(0).query, "branchid=111");

    QStringList macs;
    // Each page starts after the last camera of the one before, with 0 for the first. Seven
    // cameras at three a page come as 3, 3 and 1, and the loop ends at the camera with id 11107.
    // The assertion on an empty page keeps it from running for ever.
    for (int last = 0; last != 11107; last = reply["resultList"].toArray().last().toObject()["cameraId"].toInt()) {
        BmsNetClient::fetchBranchCamerasPage("111", last, 3, key, reply);
        ASSERT_FALSE(reply["resultList"].toArray().isEmpty());
        macs += textsOf(reply["resultList"], "mac");
    }
    EXPECT_EQ(macs.size(), 7);
    const QJsonObject camera = reply["resultList"].toArray()[0].toObject();
    // With a key the coordinates come encrypted under another name, and the readable ones must be
    // absent.
    EXPECT_TRUE(camera.contains("latitude_enc") && !camera.contains("latitude"));
    BmsNetClient::fetchBranchCamerasList("111", key, text);
    // The texts were sorted page by page only, so this equality also shows that the pages follow
    // one another in order, without gaps or repeats.
    EXPECT_EQ(textsOf(JsonObjectFromString(text)["data"].toObject()["resultList"], "mac"), macs);

    bool truncated = false;
    QVector<std::shared_ptr<ModelDeviceInfo>> records;
    // A limit equal to the number of cameras cuts nothing off; one less does.
    QvDataCore::Instance()->SetPollDeviceLimit(7);
    BmsNetClient::fetchBranchCameraRecords("111", key, records, truncated);
    EXPECT_EQ(records.size(), 7);
    EXPECT_FALSE(truncated);
    QvDataCore::Instance()->SetPollDeviceLimit(6);
    BmsNetClient::fetchBranchCameraRecords("111", key, records, truncated);
    // The records are appended, not replaced: 7 from the first call and 6 from the limited one.
    EXPECT_EQ(records.size(), 13);
    EXPECT_TRUE(truncated);
    // The limit belongs to a shared object and would otherwise stay at 6 for later tests.
    QvDataCore::Instance()->SetPollDeviceLimit(500);
}

TEST_F(OperationsTest, AsksForNothingElseWhateverAnIdHolds)
{
    // Unescaped, the slashes and dots would lead to another resource, and the question mark or the
    // hash would cut the path short. The service must receive the id as one piece of the path.
    const QString id = "1/../users?a=b#50% 柳";
    BmsNetClient::fetchBranchChildNode(id, "", reply);
    EXPECT_EQ(service.requests(("api/v1/branches/" + id + "/children").toStdString()).size(), 1u);
    BmsNetClient::deletePollingTask(id);
    EXPECT_EQ(service.requests(("api/v1/pollinges/" + id).toStdString()).size(), 1u);
    // An empty id would leave the address of the whole collection, so no request may go out.
    BmsNetClient::deletePollingTask("");
    EXPECT_EQ(service.requests("api/v1/pollinges/").size(), 0u);
    BmsNetClient::getDevLabel("?a=b#50% 柳", reply);
    EXPECT_EQ(reply["code"], 34001) << "the signature is right, but there is no such camera";
}

TEST_F(OperationsTest, FindsCamerasByTheirNumbers)
{
    const QString first = "WW24011101", second = "WW24014001";
    // With serial numbers given, the second list is ignored: WW24011102 isn't in the result. The
    // next call shows that it counts when it stands alone.
    ASSERT_TRUE(BmsNetClient::fetchCamerasBySerials({"SN11101", "SN14001"}, {"WW24011102"}, reply));
    EXPECT_EQ(textsOf(reply["resultList"], "mac"), (QStringList{first, second}));
    ASSERT_TRUE(BmsNetClient::fetchCamerasBySerials({}, {second}, reply));
    EXPECT_EQ(textsOf(reply["resultList"], "mac"), QStringList{second});
    ASSERT_TRUE(BmsNetClient::fetchCamerasBySerials({}, {}, reply));
    // Without any numbers the request is still sent, but with no condition.
    EXPECT_EQ(service.requests("api/v1/cameras").back().query, "");

    std::shared_ptr<ModelDeviceInfo> record;
    // An unknown camera gives false and leaves the pointer null.
    EXPECT_FALSE(BmsNetClient::fetchCloudIdByMacId("unknown", record));
    EXPECT_FALSE(record);
    ASSERT_TRUE(BmsNetClient::fetchCloudIdByMacId(first, record));
    EXPECT_EQ(record->cloudId, "81000011101");
    EXPECT_EQ(record->branchId, "111");
    EXPECT_DOUBLE_EQ(record->latitude, 31.2249);
}

TEST_F(OperationsTest, SearchFillsTheRecordsOfCameras)
{
    QSignalSpy results(QvDataCore::Instance(), &QvDataCore::signalSearchResultInfo);
    const QString gate = "WW24014001", sensor = "WW24014006";
    // The last argument decides whether the result is announced: two searches give one signal.
    // Both fill the records, as the checks of the first camera show below.
    ASSERT_EQ(BmsNetClient::searchBranchCameras(gate, false), 0);
    ASSERT_EQ(BmsNetClient::searchBranchCameras(sensor, true), 0);
    ASSERT_EQ(results.count(), 1);
    EXPECT_EQ(textsOf(JsonObjectFromString(results[0][0].toString())["data"].toObject()["cameraList"], "mac"),
              QStringList{sensor});

    const auto device = DeviceMgr::Instance()->GetDevice(gate);
    EXPECT_EQ(device->cameraId, 14001);
    EXPECT_EQ(device->orgId, 3001);
    EXPECT_EQ(QString(device->name), "一号门 Gate 1");
    EXPECT_EQ(QString(device->serialNo), "SN14001");
    EXPECT_EQ(QString(device->branchId), "140");
    EXPECT_EQ(QString(device->branchLocation), "昆山市花桥镇绿地大道 231 号");
    EXPECT_DOUBLE_EQ(device->longitude, 121.0862);
    EXPECT_EQ(device->type, 1);
    EXPECT_EQ(device->onlineStatus, 0) << "another service knows that";
    EXPECT_EQ(DeviceMgr::Instance()->GetDevice(sensor)->onlineStatus, 1);

    // Finding nothing is a success too and is announced like one, so the count rises from 1 to 2.
    EXPECT_EQ(BmsNetClient::searchBranchCameras("no camera has this name", true), 0);
    EXPECT_EQ(results.count(), 2);
    const char path[] = "api/v1/branches/search";
    // Here 200 is a failure, though other operations take it for success. None of the five may
    // announce a result, so the count stays at 2.
    for (const Fault &fault : {Fault{Fault::Empty}, Fault{Fault::NotJson}, Fault{Fault::CutOff},
                               Fault{Fault::Code, 200}, Fault{Fault::Code, 34001}}) {
        service.addFault(path, fault);
        EXPECT_NE(BmsNetClient::searchBranchCameras(gate, true), 0) << fault.kind;
    }
    EXPECT_EQ(results.count(), 2);
    service.addFault(path, {Fault::Code, 0}); // a success without data
    EXPECT_EQ(BmsNetClient::searchBranchCameras("no camera has this name", true), 0);
    EXPECT_EQ(results.count(), 3);
}

TEST_F(OperationsTest, KnowsWhatEachUserMayDo)
{
    // A reference to the shared object, so each round reads what the latest fetch has written.
    const JxPermissionsManager &may = *JxPermissionsManager::Instance();
    const struct
    {
        const char *phone;
        int id;
        const char *role;
        int view, osd, download;
        // Not the same as the privilege next to it: the last user has privilege 0 and may download
        // all the same.
        bool mayDownload;
    } users[] = {{"13800000001", 501, "admin", 1, 1, 1, true},
                 {"13800000002", 502, "admin-branch", 1, 0, 1, true},
                 {"13800000003", 503, "user", 1, 0, 0, false},
                 {"13800000005", 505, "user", 0, 0, 0, true}}; // the service lists no rights of this one
    // The rights shrink from one user to the next, so one that isn't reset would show: the view
    // falls from 1 to 0 in the last round.
    for (const auto &user : users) {
        SCOPED_TRACE(user.phone);
        phone = user.phone;
        ASSERT_EQ(signIn(), 0);
        ASSERT_EQ(BmsNetClient::fetchAllAvailablePrivs(), 0);
        EXPECT_EQ(may.userId, user.id);
        EXPECT_EQ(QString(may.roleName), user.role);
        EXPECT_EQ(may.videoViewGranted, user.view);
        EXPECT_EQ(may.videoViewStatus, 1);
        EXPECT_EQ(may.osdPrivilege, user.osd);
        EXPECT_EQ(may.downloadPrivilege, user.download);
        EXPECT_EQ(may.mayDownload, user.mayDownload);
        // The text is in local time, so it is turned back into milliseconds, which are the same in
        // every time zone. An empty text is no valid time and counts as 0.
        const QDateTime begin = QDateTime::fromString(may.videoValidTime, "yyyy-MM-dd hh:mm:ss");
        EXPECT_EQ(begin.isValid() ? begin.toMSecsSinceEpoch() : 0, user.view ? 1700000000000 : 0);
    }
    EXPECT_TRUE(may.bizAuthority);
    EXPECT_EQ(may.orgId, 3001);
    EXPECT_EQ(QString(may.certificationDeadline), "2030-06-30");
    EXPECT_EQ(QString(may.verifyDeadline), "2030-06-30");

    // The same branch is asked about twice: whether the user is the applicant depends on the
    // current user id alone.
    const std::pair<const char *, bool> applicants[] = {{"501", true}, {"502", false}};
    for (const auto &[id, hasApplied] : applicants) {
        qv::SetCurUserId(id);
        EXPECT_EQ(BmsNetClient::fetchCensoringBranchCer("100"), 0);
        EXPECT_EQ(may.isCertApplicant, hasApplied);
    }
}

// Requests wait in a nested event loop.
TEST_F(OperationsTest, GivesNobodyTheRightsOfTheFormerUser)
{
    // Loads the rights of user 503 first, so that there is something old to tell from the rights
    // of 501.
    phone = "13800000003";
    ASSERT_EQ(signIn(), 0);
    ASSERT_EQ(BmsNetClient::fetchAllAvailablePrivs(), 0);
    phone = "13800000001";
    ASSERT_EQ(signIn(), 0);
    // The sign-out happens while the rights of 501 are on their way. They must be dropped, and the
    // call has to report -1.
    QMetaObject::invokeMethod(
        session, [this] { session->clear(); }, Qt::QueuedConnection);
    EXPECT_EQ(BmsNetClient::fetchAllAvailablePrivs(), -1);
    EXPECT_EQ(JxPermissionsManager::Instance()->userId, 503);
}

TEST_F(OperationsTest, KeepsTheRightsOfTheLatestRequest)
{
    const char path[] = "api/v1/users/getAllAvailablePrivs";
    // The first request gets the slow answer, so the answers come in the opposite order of the
    // requests.
    service.addFault(path, {Fault::Slow, 1000});
    std::thread earlier([] { EXPECT_EQ(BmsNetClient::fetchAllAvailablePrivs(), 0); });
    // Waits until the first request has arrived; otherwise the second might take the planted
    // delay.
    while (service.requests(path).empty())
        std::this_thread::yield();
    EXPECT_EQ(BmsNetClient::fetchAllAvailablePrivs(), 0);
    // Marks the result of the later request. If the late answer of the earlier one were still
    // stored, the 7 would be gone, although that call itself must return 0.
    JxPermissionsManager::Instance()->downloadPrivilege = 7; // as if the responses differed
    earlier.join();
    EXPECT_EQ(JxPermissionsManager::Instance()->downloadPrivilege, 7);
}

TEST_F(OperationsTest, ReportsWhatABranchOffers)
{
    QvCore *const core = QvCore::Instance();
    // Each signal with the value that it should carry for this branch. The spies below are created
    // in the same order, so an index fits both lists.
    const std::pair<void (QvCore::*)(bool), bool> features[] = {{&QvCore::signalEmergencyPropagation, true},
                                                                {&QvCore::signalTovrin, true},
                                                                {&QvCore::signalBrennScreen, false},
                                                                {&QvCore::signalMerrowDale, false},
                                                                {&QvCore::signalInternetScreen, false}};
    std::vector<std::unique_ptr<QSignalSpy>> spies;
    for (const auto &feature : features)
        spies.push_back(std::make_unique<QSignalSpy>(core, feature.first));
    ASSERT_EQ(BmsNetClient::fetchGrayscaleInfoPath("111"), 0);
    for (std::size_t i = 0; i < spies.size(); ++i) {
        // Features that are switched off are announced too, once each, so a listener also learns
        // of a false.
        ASSERT_EQ(spies[i]->count(), 1) << i;
        EXPECT_EQ(spies[i]->at(0).at(0).toBool(), features[i].second) << i;
    }
    EXPECT_TRUE(StoreMgr::Instance()->GetStore("111")->cloudMass);
    // Nobody asked about this branch, so its record must not have changed along with the other.
    EXPECT_FALSE(StoreMgr::Instance()->GetStore("112")->cloudMass);

    QSignalSpy applications(QvDataCore::Instance(), &QvDataCore::setAppStoreData);
    ASSERT_EQ(BmsNetClient::fetchCurrentBranchEntrance("100"), 0);
    // The signal carries the whole answer as text, so it is parsed again here.
    EXPECT_FALSE(JsonObjectFromString(applications.at(0).at(0).toString())["data"].toArray().isEmpty());
}

TEST_F(OperationsTest, LabelsCameras)
{
    const QString camera = "SN11101";
    BmsNetClient::addStoreCustomLabel("100", {"橱窗 Window"}, reply);
    // The service chooses the id, and the steps below need it to attach and delete the label.
    const int label = reply["data"].toArray()[0].toObject()["id"].toInt();
    // Success is 200 here, not 0.
    EXPECT_EQ(BmsNetClient::updateDevRelationLabel({camera}, {2, label}), 200);
    BmsNetClient::getDevLabel(camera, reply);
    EXPECT_EQ(textsOf(reply["data"], "labelName"), (QStringList{"收银 Till", "橱窗 Window"}));
    // This label can't be deleted, and the service says so with a code of its own; the label added
    // above can.
    BmsNetClient::delStoreCustomLabel("100", {8}, reply);
    EXPECT_EQ(reply["code"], 34521);
    BmsNetClient::delStoreCustomLabel("100", {label}, reply);
    EXPECT_EQ(reply["code"], 200);
    BmsNetClient::getStoreLabelList("100", reply);
    EXPECT_EQ(reply["data"].toArray().size(), 11);
    BmsNetClient::getCameraLabelConfig(reply);
    EXPECT_GT(reply["cameraLabelConfig"].toObject()["cameraLabelMaxNum"].toInt(), 0);
}

TEST_F(OperationsTest, SavesALongPollingTaskInSeveralRequests)
{
    const char add[] = "api/v1/pollinges/add", update[] = "api/v1/pollinges/update";
    // Uses two cameras in turn, so a long task holds the same camera many times, and only the
    // order tells its places apart.
    const auto cameras = [](int count) {
        QJsonArray list;
        for (int i = 0; i < count; ++i)
            list.append(QJsonObject{{"order", i}, {"cameraId", i % 2 ? 11101 : 11201}});
        return list;
    };
    // At most 50 cameras go into a request: 51 need a second one for the last camera, and 120 are
    // split into 50, 50 and 20. An empty task still takes one request.
    const std::pair<int, std::vector<int>> cases[] = {{0, {0}}, {50, {50}}, {51, {50, 1}}, {120, {50, 50, 20}}};
    for (const auto &[count, sizes] : cases) {
        SCOPED_TRACE(count);
        const std::size_t before = service.requests(add).size();
        ASSERT_EQ(BmsNetClient::savePollingTask("巡店 Tour", "", cameras(count)), 0);
        ASSERT_EQ(service.requests(add).size(), before + sizes.size());
        for (std::size_t i = 0; i < sizes.size(); ++i) {
            const QJsonObject task = sent(add, before + i);
            EXPECT_EQ(task["cameras"].toArray().size(), sizes[i]);
            // Each part names the size of the whole task, not its own, and the batch of the first
            // part, so that the parts can be joined. A new task has no pollId.
            EXPECT_EQ(task["cameraCount"], count);
            EXPECT_EQ(task["batch"], sent(add, before)["batch"]);
            EXPECT_FALSE(task.contains("pollId"));
        }
    }
    const QJsonObject saved = itemWith(BmsNetClient::fetchPollingList()["resultList"], "cameraCount", 120);
    const QString id = QString::number(saved["id"].toInt());
    // Pages count from 1: at 20 a page, the sixth holds cameras 101 to 120 and is the last full
    // one.
    ASSERT_EQ(BmsNetClient::fetchPollingCamerasPage(id, 6, 20, reply), 0);
    EXPECT_EQ(reply["totalNum"], 120);
    EXPECT_EQ(reply["resultList"].toArray().size(), 20);

    // A delay of 0 changes nothing but uses up the first request, so that the error hits the
    // second of the three parts.
    service.addFault(update, {Fault::Slow, 0});
    service.addFault(update, {Fault::Code, 500});
    EXPECT_EQ(BmsNetClient::savePollingTask("巡店 Tour", id, cameras(120)), -1);
    EXPECT_EQ(service.requests(update).size(), 2u) << "the third part is of no use";
    EXPECT_EQ(sent(update)["pollId"], id);

    // An answer of 200 counts as deleted, while a refusal is reported as -1 and not by its code.
    for (const auto &[code, result] : {std::pair(200, 0), {34001, -1}}) {
        service.addFault("api/v1/pollinges/" + id.toStdString(), {Fault::Code, code});
        EXPECT_EQ(BmsNetClient::deletePollingTask(id), result) << code;
    }
    EXPECT_EQ(BmsNetClient::deletePollingTask(id), 0);
    EXPECT_TRUE(BmsNetClient::fetchPollingTask(id).isEmpty());
    EXPECT_EQ(BmsNetClient::fetchPollingTask("1")["name"], "入口 Entrances");

    // The new list replaces the old one: the task then holds just these two cameras.
    EXPECT_EQ(BmsNetClient::putPollingTask("门 Doors", "1", {11101, 11102}), 0);
    EXPECT_EQ(BmsNetClient::fetchPollingCameras("1", reply), 0);
    EXPECT_EQ(textsOf(reply["resultList"], "mac"), (QStringList{"WW24011101", "WW24011102"}));
}

TEST_F(OperationsTest, ChangedPollingTaskKeepsItsInterval)
{
    const std::string list = "api/v1/pollinges", update = "api/v1/pollinges/update";
    // Reads the interval from the service each time, so it shows what was stored and not what the
    // client remembers.
    const auto interval = [] {
        return itemWith(BmsNetClient::fetchPollingList()["resultList"], "id", 1)["interval"].toInt();
    };
    // Set by a direct request, as savePollingTask() and putPollingTask() take no interval.
    BmsResponse(BmsNetClient::Put, "api/v1/pollinges/1", {{"name", "Doors"}, {"intervalTime", 120}});
    ASSERT_EQ(interval(), 120);

    EXPECT_EQ(BmsNetClient::savePollingTask("Gates", "1", {}), 0);
    EXPECT_EQ(interval(), 120);
    EXPECT_EQ(BmsNetClient::putPollingTask("Doors", "1", {11101}), 0);
    EXPECT_EQ(interval(), 120);

    // The update has to carry the interval, which is read from this list first. If the list can't
    // be had, nothing may be saved, or the 120 would be lost.
    service.addFault(list, {Fault::Code, 500});
    EXPECT_EQ(BmsNetClient::savePollingTask("Gates", "1", {}), -1);
    // The one request is from the first savePollingTask() above.
    EXPECT_EQ(service.requests(update).size(), 1u) << "the interval is unknown";
}

TEST_F(OperationsTest, SetsAlarms)
{
    const QString camera = "WW24011101";
    QJsonObject rule = {{"mac", camera},
                        {"switchStatus", 1},
                        {"phones", phone},
                        {"alarmTimes", QJsonArray{QJsonObject{{"startTime", "08:00"}, {"endTime", "20:00"}}}}};
    BmsNetClient::addAlarm(rule, reply);
    EXPECT_EQ(reply["code"], 0) << reply["msg"].toString().toStdString();
    BmsNetClient::alarmDetail(camera, reply);
    // Takes the rule as the service returns it, changes one field and sends it back. Comparing
    // whole objects afterwards shows that no other field was altered on the way.
    rule = reply["data"].toObject();
    rule["switchStatus"] = 0;
    BmsNetClient::updateAlarm(rule, reply);
    BmsNetClient::alarmDetail(camera, reply);
    EXPECT_EQ(reply["data"], rule);
    BmsNetClient::alarmIsShow(reply);
    EXPECT_EQ(reply["data"], 1);

    BmsNetClient::getAlarmTypeList(reply);
    EXPECT_TRUE(textsOf(reply["data"], "type").contains("PEOPLE"));
    // The types are sent as one text with commas and come back as one item each.
    BmsNetClient::alarmSubscribe({{"cameraId", 11101}, {"alarmTypes", "PEOPLE,FACE"}}, reply);
    BmsNetClient::getDeviceSubscribeInfo({{"cameraId", 11101}}, reply);
    EXPECT_EQ(textsOf(reply["data"], "type"), (QStringList{"FACE", "PEOPLE"}));
    // Naming the camera is enough: both of its subscriptions end.
    BmsNetClient::cancelAlarmSubscribe({{"cameraId", 11101}}, reply);
    BmsNetClient::getDeviceSubscribeInfo({{"cameraId", 11101}}, reply);
    EXPECT_EQ(reply["data"].toArray().size(), 0);

    BmsNetClient::fetchJxAlarmList({{"phone", phone}, {"mac", camera}, {"alarmType", "PEOPLE,FACE"}, {"pageSize", 100}},
                                   reply);
    EXPECT_EQ(textsOf(reply["data"], "alarmId"), QStringList{"9001"});
}

TEST_F(OperationsTest, ReportsWhatWasWatchedAndDownloaded)
{
    const char watched[] = "api/v1/cameras/commitPlayRecord", downloaded[] = "api/v1/cameras/commitDownLoadRecord";
    const QString start = "2024-05-06 10:00:00", end = "2024-05-06 10:01:30";
    // A camera with a serial number is reported by that number, under the name mac; one without it
    // by the id that the caller gave.
    DeviceMgr::Instance()->GetDevice("with a serial number")->serialNo = "SN11101";
    BmsNetClient::commitPlayRecord("with a serial number", start, end);
    BmsNetClient::commitPlayRecord("without one", start, end);
    EXPECT_EQ(sent(watched, 0),
              (QJsonObject{{"userId", 501}, {"mac", "SN11101"}, {"startTime", start}, {"endTime", end}}));
    EXPECT_EQ(sent(watched, 1)["mac"], "without one");
    BmsNetClient::commitDownLoadRecord("with a serial number", start, end);
    // Unlike watching, downloading is reported only for a camera with a serial number, so two
    // calls make one request.
    BmsNetClient::commitDownLoadRecord("without one", start, end);
    EXPECT_EQ(service.requests(downloaded).size(), 1u);

    QvDataCore *const data = QvDataCore::Instance();
    data->m_orgId = "100";
    data->selection.branchId = "111";
    // Events of earlier calls would otherwise come out of the queue first.
    data->ClearContext();
    // Puts an event into the queue. The duration is the difference of the last two times: 90
    // seconds, or 90000 milliseconds. The texts a and b are only passed on.
    BmsNetClient::commitDownLoadRecordNew("without one", "a", "b", start, end);
    QVariantMap event;
    ASSERT_TRUE(data->PopContext(event));
    // Taken out of the event, so that the rest can be compared exactly and this part as JSON,
    // whatever the order of its keys.
    const QJsonObject extra = JsonObjectFromString(event.take("extra").toString());
    EXPECT_EQ(event, (QVariantMap{{"type", "generalRecordEvent"},
                                  {"userId", phone},
                                  {"eventId", "pc_download"},
                                  {"eventDuration", qint64(90000)}}));
    EXPECT_EQ(extra, (QJsonObject{{"managerOrgId", "100"},
                                  {"mac", "without one"},
                                  {"startTime", "a"},
                                  {"endTime", "b"},
                                  {"taskStartTime", start},
                                  {"taskEndTime", end}}));
}

TEST_F(OperationsTest, SpeaksOfTheClientAndItsCameras)
{
    EXPECT_EQ(BmsNetClient::checkVersionUpdate()["data"].toObject()["canUpdate"], 0);
    // The size of a pointer tells a 64-bit client, which sends 2, from a 32-bit one, which sends
    // 1.
    EXPECT_EQ(sent("ms/v1/checkVersionUpdate")["operateSystem"], sizeof(void *) == 8 ? 2 : 1);
    BmsNetClient::notifyOsdSet("WW24011101");
    // The data is a text that contains JSON, not a nested object.
    EXPECT_EQ(sent("api/v1/notify/osdSet")["data"], R"({"deviceId":"WW24011101"})");
    EXPECT_EQ(BmsNetClient::fetchThirdSsoToken("", reply), 0);
    EXPECT_FALSE(reply["thirdSsoToken"].toString().isEmpty());
    BmsNetClient::fetchSensorDetailInfos("WW24014006", reply);
    EXPECT_EQ(reply["deviceInfo"].toObject()["productName"], "烟感 Smoke sensor");
    BmsNetClient::fetchProductIdInfo("WW24014006", reply);
    EXPECT_EQ(reply["data"].toObject()["productId"], "W4");
    BmsNetClient::fetchJxCameraCloudStorage({"SN11101", "WW24014006"}, reply);
    EXPECT_EQ(textsOf(reply["data"], "serialNo"), (QStringList{"SN11101", "WW24014006"}));
}

// After a failure the caller still has its old data and can tell that the request failed.
TEST_F(OperationsTest, ReportsAFailureAndKeepsTheOldData)
{
    const QJsonObject before = {{"old", true}};
    QJsonObject data = before;
    QString text = "old";
    std::shared_ptr<ModelDeviceInfo> record;
    ASSERT_EQ(BmsNetClient::fetchAllAvailablePrivs(), 0);
    // Each function tells whether its operation has shown the failure: by its result or, where it
    // returns none, by leaving the old data in place.
    const std::map<const char *, std::function<bool()>> operations = {
        {"api/v1/branches/111", [&] { return !BmsNetClient::fetchBranchInfo("111", text); }},
        {"api/v1/branches/111/children",
         [&] { return BmsNetClient::fetchBranchChildNode("111", "", data), data == before; }},
        {"api/v1/branches/111/cameras",
         [&] { return BmsNetClient::fetchBranchCamerasList("111", "", text), text == "old"; }},
        {"api/v1/branches/camerasPage",
         [&] { return BmsNetClient::fetchBranchCamerasPage("111", 0, 9, "", data), data == before; }},
        {"api/v1/cameras", [&] { return !BmsNetClient::fetchCamerasBySerials({}, {}, data); }},
        {"api/v1/cameras/getCloudIdAndBranchIdByMacId",
         [&] { return !BmsNetClient::fetchCloudIdByMacId("a", record); }},
        {"api/v1/thirdSso/tokens", [&] { return BmsNetClient::fetchThirdSsoToken("", data) != 0; }},
        {"api/v1/entrance/currentBranchEntrance", [&] { return BmsNetClient::fetchCurrentBranchEntrance("100") != 0; }},
        {"api/v1/users/getAllAvailablePrivs", [&] { return BmsNetClient::fetchAllAvailablePrivs() != 0; }},
        {"api/v1/branches/getCensoringBranchCert", [&] { return BmsNetClient::fetchCensoringBranchCer("100") != 0; }},
        {"api/v1/branches/grayscaleInfo", [&] { return BmsNetClient::fetchGrayscaleInfoPath("100") != 0; }},
        {"api/v1/cameras/updateCameraLabel", [&] { return BmsNetClient::updateDevRelationLabel({}, {}) != 200; }},
        {"api/v1/pollinges/camerasPage", [&] { return BmsNetClient::fetchPollingCamerasPage("1", 1, 9, data) == -1; }},
        {"api/v1/pollinges/add", [&] { return BmsNetClient::savePollingTask("", "", {}) == -1; }},
    };
    QSignalSpy features(QvCore::Instance(), &QvCore::signalTovrin);
    for (const auto &[path, fails] : operations) {
        for (const Fault &fault : {Fault{Fault::Empty}, Fault{Fault::NotJson}, Fault{Fault::CutOff}, Fault{Fault::Code},
                                   Fault{Fault::Code, 200}, Fault{Fault::Code, 34001}}) {
            SCOPED_TRACE(testing::Message() << path << " " << fault.kind << " " << fault.value);
            const std::size_t requests = service.requests(path).size();
            service.addFault(path, fault);
            // The code 200 is success for some of these operations and failure for others, so
            // their result isn't judged; the old data must still remain.
            const bool isFine = fault.kind == Fault::Code && fault.value == 200;
            // fails() has to come first: if it were skipped, no request would be sent and the
            // fault would wait for the next round.
            EXPECT_TRUE(fails() || isFine);
            // Exactly one more: none of these operations tries again after a failure.
            EXPECT_EQ(service.requests(path).size(), requests + 1);
            EXPECT_EQ(data, before);
            EXPECT_EQ(text, "old");
            EXPECT_FALSE(record);
        }
    }
    // The failed requests for the features of a branch must not have announced any, and the rights
    // are those loaded at the start.
    EXPECT_EQ(features.count(), 0);
    EXPECT_EQ(JxPermissionsManager::Instance()->downloadPrivilege, 1);
}

TEST_F(OperationsTest, ListsALargeOrganisation)
{
    // 100000 cameras in 1000 branches make 100 for each, which the last branch must report.
    service.generate(1000, 100000);
    QJsonObject children, page;
    BmsNetClient::fetchBranchChildNode("100", "", children);
    const QJsonObject last = itemWith(children["resultList"], "name", "Outlet 1000");
    EXPECT_EQ(last["deviceCount"], 100);
    BmsNetClient::fetchBranchCamerasPage(last["id"].toString(), 0, 60, "", page);
    // The branch has more cameras than the page may hold, so the page comes back full.
    EXPECT_EQ(page["resultList"].toArray().size(), 60);
}

TEST_F(OperationsTest, NeverDeletesAllPollingTasks)
{
    // Dots are dropped when an address is normalised: one would leave the collection of all tasks,
    // two the level above it.
    for (const char *id : {"", ".", ".."})
        BmsNetClient::deletePollingTask(id);
    // All the places where such a request could have arrived, whether the dots were resolved or
    // not.
    for (const char *path : {"api/v1/", "api/v1/pollinges/", "api/v1/pollinges/.", "api/v1/pollinges/.."})
        EXPECT_TRUE(service.requests(path).empty()) << path;
}

TEST_F(OperationsTest, WorksOnManyThreadsAtOnce)
{
    std::vector<std::thread> threads;
    for (int i = 0; i < 16; ++i) {
        // Each thread has its own text, and the fixture's reply isn't used, as the threads would
        // share it. What they do share are the session and the records that these calls fill.
        threads.emplace_back([] {
            QString text;
            EXPECT_EQ(BmsNetClient::fetchAllAvailablePrivs(), 0);
            EXPECT_EQ(BmsNetClient::searchBranchCameras("WW24011101", true), 0);
            EXPECT_EQ(BmsNetClient::fetchGrayscaleInfoPath("111"), 0);
            EXPECT_TRUE(BmsNetClient::fetchBranchInfo("111", text));
            BmsNetClient::commitPlayRecord("WW24011101", "", "");
        });
    }
    for (std::thread &thread : threads)
        thread.join();
}
