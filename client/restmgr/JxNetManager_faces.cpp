#include "cloudapi/text/CurrentTime.h"
#include "core/QvDataCore.h"
#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/JxResponse.h"
#include "restmgr/faces/JxSuspectAlertModel.h"
#include "restmgr/faces/JxSuspectModel.h"
#include "restmgr/faces/JxSuspectType.h"
#include "restmgr/tools/Downloads.h"
#include "restmgr/tools/RequestTexts.h"
#include "restmgr/tools/SavedFile.h"

#include <Tervain/Logger.h>

#include <QCoreApplication>
#include <QDebug>
#include <QFile>
#include <QNetworkReply>

// Face libraries: the people that cameras should recognise, their categories, and recognition records.

namespace {

constexpr qint64 alertPeriod = 10100; // milliseconds

bool isLibrary(const QString &library)
{
    return library == "suspect" || library == "white";
}

// Nothing is asked for a library that doesn't exist.
JxResponse askLibrary(int method, const QString &library, const QString &operation, const QVariantMap &params)
{
    return isLibrary(library) ? JxResponse(method, "ai/" + library + '/' + operation, params) : JxResponse();
}

void noteRefusal(const JxResponse &response, QString *refusal)
{
    if (refusal && response.code() != 0)
        *refusal = response.message();
}

QString ownOrganisation()
{
    return QvDataCore::Instance()->m_orgId;
}

// The records are handed to pages on the GUI thread, whichever thread requested them.
template <typename Record>
Record *makeRecord(const QJsonValue &described)
{
    auto *const record = new Record;
    record->parseJson(described.toObject());
    record->moveToThread(QCoreApplication::instance()->thread());
    return record;
}

template <typename Records>
void replaceRecords(Records &records, const QJsonArray &described)
{
    Records found;
    for (const QJsonValue &item : described)
        found.append(makeRecord<std::remove_pointer_t<typename Records::value_type>>(item));
    for (auto *const former : qAsConst(records))
        former->deleteLater();
    records = found;
}

} // namespace

int JxNetManager::fetchOrgTypeList(const QString &orgId, QList<JxSuspectType *> &types, const QString &kind,
                                   QString *refusal)
{
    const JxResponse response = askLibrary(QueryForm, kind, "getOrgTypeList", {{"orgId", orgId}});
    if (response.codeOfList() == 0)
        replaceRecords(types, response.list());
    noteRefusal(response, refusal);
    return response.codeOfList();
}

int JxNetManager::addOrgType(const QString &typeName, int *typeId, const QString &library)
{
    const JxResponse response = askLibrary(PostForm, library, "addOrganization",
                                           {{"orgId", ownOrganisation()}, {"typeName", percentEncodeUtf8(typeName)}});
    if (response.code() != 0)
        return response.code();
    if (!response.json().contains("typeId"))
        return -1;
    *typeId = GetJsonInt(response.json(), "typeId");
    return 0;
}

int JxNetManager::deleteOrgType(const QString &orgId, int typeId, const QString &kind)
{
    return askLibrary(PostJson, kind, "deleteType", {{"orgId", orgId}, {"typeId", typeId}}).code();
}

int JxNetManager::fetchSuspectPersonList(const QString &orgId, int page, int size, int typeId, const QString &name,
                                         int *total, QVector<JxSuspectModel *> *persons, const QString &library,
                                         QString *refusal)
{
    const JxResponse response = askLibrary(QueryForm, library, "getPersonList",
                                           {{"page", qMax(page, 0)},
                                            {"size", qMax(size, 1)},
                                            {"orgId", orgId},
                                            {"name", percentEncodeUtf8(name)},
                                            {"typeId", typeId}});
    if (response.codeOfList() == 0) {
        replaceRecords(*persons, response.list());
        *total = GetJsonInt(response.json(), "total");
    }
    noteRefusal(response, refusal);
    return response.codeOfList();
}

int JxNetManager::deletePersons(int typeId, const QStringList &personIds, const QString &kind)
{
    return askLibrary(PostJson, kind, "deletePersons",
                      {{"orgId", ownOrganisation()}, {"typeId", typeId}, {"personIdList", personIds.join(',')}})
        .code();
}

// The form has no signature: the service knows the sender by the token alone.
int JxNetManager::addPerson(int typeId, const QString &picturePath, const QString &name, const QString &library,
                            QString *message)
{
    if (!isLibrary(library))
        return -1;
    QFile picture(picturePath);
    const bool isReadable = picture.open(QIODevice::ReadOnly);
    qDebug() << "Read: " << isReadable;
    if (!isReadable)
        return -1;
    const QByteArray content = picture.readAll(); // here, as all other requests would have to wait for a slow disk

    const HttpResponse response = sendWithValidLogin([&] {
        return postMultipart(buildBaseUrl("ai/" + library + "/addPerson"), buildCommonHeaders({}),
                             {{"picInfo", "image/jpeg", content, "image.jpg"},
                              {"name", "text/plain", name.toUtf8(), {}},
                              {"orgId", "text/plain", ownOrganisation().toUtf8(), {}},
                              {"typeId", "text/plain", QByteArray::number(typeId), {}}});
    });
    if (response.error != 0) {
        qDebug() << "addPerson error: " << QNetworkReply::NetworkError(response.error);
        return response.error;
    }
    const QJsonObject reply = QJsonDocument::fromJson(response.body).object();
    if (reply.isEmpty())
        return -1;
    const int code = GetJsonInt(reply, "code");
    if (code != 0)
        *message = GetJsonString(reply, "msg");
    return code;
}

int JxNetManager::modifyPerson(int typeId, const JxSuspectModel *person, const QString &library)
{
    if (!person)
        return -1;
    return askLibrary(PostForm, library, "modifyPerson",
                      {{"orgId", person->orgId},
                       {"typeId", typeId},
                       {"personId", person->personId},
                       {"idNumber", percentEncodeUtf8(person->idNumber)},
                       {"phone", percentEncodeUtf8(person->phone)},
                       {"name", percentEncodeUtf8(person->name)}})
        .code();
}

int JxNetManager::fetchSuspectRecords(const QString &orgId, qint64 startTime, qint64 endTime, const QString &name,
                                      const QString &baseType, const QString &typeName, int condition, int page,
                                      int size, QList<JxSuspectAlertModel *> *records, int *total)
{
    const JxResponse response(QueryForm, "ai/suspect/records",
                              {{"orgId", orgId},
                               {"startTime", startTime},
                               {"endTime", endTime},
                               {"name", percentEncodeUtf8(name)},
                               {"baseType", baseType},
                               {"typeName", percentEncodeUtf8(typeName)},
                               {"condition", condition},
                               {"page", page},
                               {"size", size}});
    if (response.code() != 0 && !response.json().isEmpty())
        throw JxNetServiceError(response.message().toStdString());
    if (response.codeOfList() != 0)
        return response.codeOfList();
    QList<JxSuspectAlertModel *> found;
    for (const QJsonValue &record : response.list())
        found.append(makeRecord<JxSuspectAlertModel>(record));
    *records = found; // the former ones belong to the page's table
    *total = GetJsonInt(response.json(), "total");
    return 0;
}

int JxNetManager::deleteSuspectRecords(const QString &orgId, const QStringList &ids)
{
    return JxResponse(PostForm, "ai/suspect/deleteRecords", {{"orgId", orgId}, {"idList", ids.join(',')}}).code();
}

int JxNetManager::downloadSuspectRecordList(const QString &orgId, qint64 startTime, qint64 endTime, const QString &name,
                                            const QString &baseType, const QString &typeName, int condition,
                                            const QString &filePath, QString *refusal)
{
    const char function[] = "JxNetManager::downloadSuspectRecordList";
    QSaveFile file(filePath); // appears under its name when it is complete
    const QString url = buildBaseUrl("ai/suspect/downloadRecords");
    const QVariantMap params = {{"orgId", orgId},        {"startTime", startTime},
                                {"endTime", endTime},    {"name", percentEncodeUtf8(name)},
                                {"baseType", baseType},  {"typeName", percentEncodeUtf8(typeName)},
                                {"condition", condition}};
    const HttpResponse response = sendWithValidLogin(
        [&] { return postForFile(url, buildCommonHeaders({}), BuildQueryString(signParams(url, params, false))); });
    if (response.error != 0) {
        Log::error(function, "{} Download recordList error: {}", __LINE__, response.error);
        return response.error;
    }
    if (response.status != 200) { // the body of a redirect is not the report
        Log::error(function, "{} Download recordList error: status {}", __LINE__, response.status);
        return -1;
    }
    if (response.body.isEmpty()) {
        Log::error(function, "{} Download recordList error: data is empty", __LINE__);
        return -1;
    }
    const QJsonObject reply = QJsonDocument::fromJson(response.body).object();
    if (const int code = GetJsonInt(reply, "code"); code != 0) {
        if (refusal)
            *refusal = GetJsonString(reply, "msg");
        return code;
    }
    if (!file.open(QIODevice::WriteOnly) || file.write(response.body) != response.body.size() || !commitWhole(file)) {
        Log::error(function, "{} Download recordList error: {}", __LINE__, file.errorString().toStdString());
        return -1;
    }
    return 0;
}

int JxNetManager::FetchSuspectAlertInfo(QVector<std::shared_ptr<JxSuspectAlertModel>> *alarms)
{
    const QVariantMap params = {{"orgId", ownOrganisation()}, {"time", qint64(qv::GetCurrentTimeMs()) - alertPeriod}};
    qDebug() << "FetchSuspectAlertInfo" << params;
    const JxResponse response(QueryForm, "ai/suspect/batchSuspectMap", params);
    if (response.codeOfList() != 0)
        return response.codeOfList();
    QVector<std::shared_ptr<JxSuspectAlertModel>> found;
    for (const QJsonValue &alarm : response.list()) {
        found.append(std::make_shared<JxSuspectAlertModel>());
        found.last()->parseJson(alarm.toObject());
    }
    *alarms = found;
    return 0;
}

int JxNetManager::fetchFaceBaseLib(const QString &orgId, QString &kind)
{
    const JxResponse response(Get, "ai/suspect/baseLib", {{"orgId", orgId}});
    if (response.code() != 0)
        return response.code();
    if (!response.json().contains("lib_id"))
        return -1;
    const QString library = GetJsonString(response.json(), "lib_id");
    if (library == "1")
        kind = "suspect";
    else if (library == "0")
        kind = "white";
    return 0;
}

int JxNetManager::getFaceSimilarityThreshold(const QString &orgId)
{
    return GetJsonInt(JxResponse(QueryJson, "ai/faceSimilarityConfig/getThreshold", {{"orgId", orgId}}).data(),
                      "threshold");
}

bool JxNetManager::getHealthCodeSwitch(const QString &orgId)
{
    return GetJsonInt(JxResponse(QueryJson, "ai/healthCodeSwitch/query", {{"orgId", orgId}}).json(),
                      "healthCodeSwitch") == 1;
}

int JxNetManager::setFaceBaseType(const QString &baseType)
{
    return JxResponse(PostJson, "ai/suspect/baseLib", {{"orgId", ownOrganisation()}, {"baseType", baseType}}).code();
}

int JxNetManager::setFaceSimilarityThreshold(const QString &orgId, int threshold)
{
    const QVariantMap params = {{"orgId", orgId}, {"threshold", threshold}};
    return JxResponse(PostJson, "ai/faceSimilarityConfig/updateThreshold", params).code();
}

int JxNetManager::setHealthCodeSwitch(const QString &orgId, int isOn)
{
    const QVariantMap params = {{"orgId", orgId}, {"healthCodeSwitch", QString::number(isOn)}};
    return JxResponse(PostJson, "ai/healthCodeSwitch/update", params).code();
}
