#include "WithPlatform.h"
#include "cloudapi/transport/tests/WrittenLog.h"
#include "restmgr/faces/JxSuspectAlertModel.h"
#include "restmgr/faces/JxSuspectModel.h"
#include "restmgr/faces/JxSuspectType.h"

#include <QDateTime>
#include <QFile>
#include <QNetworkReply>
#include <QTemporaryDir>

using testbed::Fault;

namespace {

class PlatformFaces : public WithPlatform
{
protected:
    ~PlatformFaces() override
    {
        qDeleteAll(types);
        qDeleteAll(persons);
        qDeleteAll(records);
    }

    int fetchPersons(int typeId, const QString &name, const QString &library)
    {
        return manager->fetchSuspectPersonList(organisation, -3, 0, typeId, name, &total, &persons, library);
    }

    int fetchRecords(const QString &name)
    {
        return manager->fetchSuspectRecords(organisation, now - 86400000, now + 60000, name, "suspect", "", 0, 0, 20,
                                            &records, &total);
    }

    int download(const QString &file)
    {
        return manager->downloadSuspectRecordList(organisation, now - 86400000, now + 60000, "赵", "", "", 0, file);
    }

    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    QList<JxSuspectType *> types;
    QVector<JxSuspectModel *> persons;
    QList<JxSuspectAlertModel *> records;
    int total = 0;
};

} // namespace

TEST_F(PlatformFaces, AreSortedIntoTypesThatPeopleName)
{
    int id = 0;
    ASSERT_EQ(manager->addOrgType("贵宾 & guests", &id, "white"), 0);
    EXPECT_EQ(manager->addOrgType("贵宾 & guests", &id, "white"), 9209);
    ASSERT_EQ(manager->fetchOrgTypeList(organisation, types, "white"), 0);
    ASSERT_EQ(types.size(), 3);
    EXPECT_EQ(types[2]->typeId, id);
    EXPECT_EQ(types[2]->typeName, "贵宾 & guests");

    ASSERT_EQ(manager->deleteOrgType(organisation, id, "white"), 0);
    ASSERT_EQ(manager->fetchOrgTypeList(organisation, types, "white"), 0);
    EXPECT_EQ(types.size(), 2);

    service.addFault("ai/white/getOrgTypeList", {Fault::Code, 7});
    EXPECT_EQ(manager->fetchOrgTypeList(organisation, types, "white"), 7);
    EXPECT_EQ(manager->fetchOrgTypeList(organisation, types, "Suspect"), -1); // there is no such library
    EXPECT_EQ(types.size(), 2);
}

TEST_F(PlatformFaces, AreFoundByNameAndDeleted)
{
    constexpr int goneLater = 1; // the first page still counts somebody who is gone when the next is loaded
    const WrittenLog log;
    ASSERT_EQ(fetchPersons(1, "a H", "white"), 0);
    EXPECT_EQ(total, 1 + goneLater);
    ASSERT_EQ(persons.size(), 1);
    EXPECT_EQ(persons[0]->name, "Emma Hart");
    EXPECT_TRUE(persons[0]->picUrl.contains("/faces/photos/"));
    EXPECT_EQ(log.text().find("Emma"), std::string::npos);
    EXPECT_EQ(log.text().find(persons[0]->idNumber.toStdString()), std::string::npos);

    ASSERT_EQ(manager->deletePersons(1, {persons[0]->personId, "20001"}, "white"), 0);
    ASSERT_EQ(fetchPersons(1, "", "white"), 0);
    EXPECT_EQ(total, 6 + goneLater);
    EXPECT_EQ(persons.size(), 1); // on a page for one
}

TEST_F(PlatformFaces, AreRecordedWhereCamerasSeeThem)
{
    ASSERT_EQ(fetchRecords("赵"), 0);
    EXPECT_EQ(total, 1);
    ASSERT_EQ(records.size(), 1);
    EXPECT_EQ(records[0]->id, "30001");
    EXPECT_EQ(records[0]->libType, "suspect");
    EXPECT_EQ(records[0]->macId, "SN11303");
    EXPECT_FALSE(records[0]->picUrl.isEmpty() || records[0]->suspectPicUrl.isEmpty());

    service.addFault("ai/suspect/records", {Fault::NotJson});
    EXPECT_EQ(fetchRecords("赵"), -1);
    service.addFault("ai/suspect/records", {Fault::Code, 7});
    try {
        fetchRecords("赵");
        ADD_FAILURE() << "a refusal is thrown";
    } catch (const JxNetServiceError &error) {
        EXPECT_STREQ(error.what(), "somebody asked for this fault");
    }
    EXPECT_EQ(records.size(), 1);

    QVector<std::shared_ptr<JxSuspectAlertModel>> alarms;
    EXPECT_EQ(manager->FetchSuspectAlertInfo(&alarms), 0);
    EXPECT_EQ(alarms.size(), 1);

    EXPECT_EQ(manager->deleteSuspectRecords(organisation, {"30001", "30003"}), 0);
    qDeleteAll(records); // a page does that, too
    records.clear();
    EXPECT_EQ(fetchRecords("赵"), 0);
    EXPECT_EQ(total, 0);
}

TEST_F(PlatformFaces, AreSavedAsAFileOnlyWhenItIsComplete)
{
    const char path[] = "ai/suspect/downloadRecords";
    const QTemporaryDir folder;
    QFile file(folder.filePath("records.csv"));
    const struct
    {
        Fault fault;
        int result;
    } cases[] = {{{Fault::WrongToken, 0, 2}, 1009}, // the new one, too
                 {{Fault::Empty}, -1},
                 {{Fault::Moved}, -1},
                 {{Fault::CutOff}, QNetworkReply::RemoteHostClosedError}};
    for (const auto &[fault, result] : cases) {
        service.addFault(path, fault);
        EXPECT_EQ(download(file.fileName()), result);
        EXPECT_FALSE(file.exists());
    }
    EXPECT_EQ(service.requests(path)[0].body.find("赵"), std::string::npos); // it is sent escaped
    EXPECT_EQ(download(folder.filePath("missing/records.csv")), -1);
    service.addFault(path, {Fault::WrongToken});
    ASSERT_EQ(download(file.fileName()), 0);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(QString::fromUtf8(file.readAll()), "赵磊,收银台 2\r\n");
}

TEST_F(PlatformFaces, AreComparedAsTheOrganisationWants)
{
    QString library = "white";
    EXPECT_EQ(manager->fetchFaceBaseLib(organisation, library), 0);
    EXPECT_EQ(library, "suspect");
    EXPECT_EQ(manager->getFaceSimilarityThreshold(organisation), 2);
    EXPECT_TRUE(manager->getHealthCodeSwitch(organisation));
    service.addFault("ai/healthCodeSwitch/query", {Fault::CutOff});
    EXPECT_FALSE(manager->getHealthCodeSwitch(organisation));
}
