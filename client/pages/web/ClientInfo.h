#pragma once

#include <QJsonObject>

// What pages may ask about the session: the members whose names are in the request's array "params".
QJsonObject clientInfo(const QJsonObject &request);
