#include "restmgr/faces/JxSuspectAlertModel.h"

#include "records/JsonValues.h"

void JxSuspectAlertModel::parseJson(const QJsonObject &alarm)
{
    id = QString::number(GetJsonInt(alarm, "id"));
    macId = GetJsonString(alarm, "macId");
    macName = GetJsonString(alarm, "macName");
    orgName = GetJsonString(alarm, "orgName");
    typeId = GetJsonString(alarm, "typeId");
    typeName = GetJsonString(alarm, "typeName");
    suspectName = GetJsonString(alarm, "suspectName");
    similarity = GetJsonDouble(alarm, "similarity");
    libType = GetJsonInt(alarm, "libType") != 0 ? "suspect" : "white";
    time = static_cast<qint64>(GetJsonDouble(alarm, "time"));
    picUrl = GetJsonString(alarm, "picUrl");
    suspectPicUrl = GetJsonString(alarm, "suspectPicUrl");
}
