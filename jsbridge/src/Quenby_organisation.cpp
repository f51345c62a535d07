// The functions that concern the organisation tree.

#include <Quenby/Quenby.h>

#include "PageCall.h"

#include <map>

namespace {

const std::map<QString, void (Quenby::*)(const std::string &)> UpdatePageHandlers = {
    {"ChangeOrgName", &Quenby::_HandleUpdatePageChangeOrgName},
    {"DeleteOrg", &Quenby::_HandleUpdatePageDeleteOrg},
};

} // namespace

jsValue Quenby::QtBridge_GetTreeNodeChildren(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalJsReflushNodeChildren, memberArgument(call, "storeId").toStdString());
}

jsValue Quenby::QtBridge_GetDeviceList(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalGetDeviceList, textArgument(call).remove('"'));
}

jsValue Quenby::QtBridge_UpdatePage(JsExecStateInfo *call, void *bridge)
{
    const auto handler = UpdatePageHandlers.find(memberArgument(call, "action"));
    if (handler == UpdatePageHandlers.end())
        return 0;
    return emitLater(bridge, handler->second, memberArgument(call, "params").toStdString());
}

void Quenby::_HandleUpdatePageChangeOrgName(const std::string &params)
{
    const QJsonObject store = parseObject(QString::fromStdString(params));
    emit signalChangeOrgName(store["storeId"].toString(), store["storeName"].toString());
}

void Quenby::_HandleUpdatePageDeleteOrg(const std::string &params)
{
    emit signalDeleteOrg(parseObject(QString::fromStdString(params)).value("storeId").toString());
}
