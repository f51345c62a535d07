#include "restmgr/BmsNetClient.h"

void BmsNetClient::refreshJxDeviceJwToken(const QVariantMap &params, QJsonObject &reply)
{
    QJsonObject answer;
    httpRequest(PostJson, "api/v1/cameras/refreshJxDeviceJwToken", params, answer);
    if (!answer.isEmpty())
        reply = answer;
}
