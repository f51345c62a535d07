/*
 * Fills a person of a face library from one JSON object; picture and pictureSize stay untouched,
 * as the list loads those later.
 */
#include "restmgr/faces/JxSuspectModel.h"

#include "records/JsonValues.h"

void JxSuspectModel::parseJson(const QJsonObject &person)
{
    personId = GetJsonString(person, "personId");
    name = GetJsonString(person, "name");
    picUrl = GetJsonString(person, "picUrl");
    time = GetJsonDouble(person, "time");
    orgId = GetJsonString(person, "orgId");
    phone = GetJsonString(person, "phone");
    idNumber = GetJsonString(person, "idNumber");
}
