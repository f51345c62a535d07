#include "Label.h"

#include "core/QvDataCore.h"
#include "records/DeviceInfo.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "widgets/notices/CommonUi.h"

#include <QCoreApplication>

#include <algorithm>

const std::array<const char *, 4> presetLabelNames{
    QT_TRANSLATE_NOOP("WgtDeviceLabel", "农村用户"), QT_TRANSLATE_NOOP("WgtDeviceLabel", "沿街商铺"),
    QT_TRANSLATE_NOOP("WgtDeviceLabel", "社区"), QT_TRANSLATE_NOOP("WgtDeviceLabel", "乡村公共场所")};

bool Label::isForeign() const
{
    return !branchId.isEmpty() && branchId != QvDataCore::Instance()->GetManagerOrgId();
}

Labels labelsFromJson(const QJsonArray &records)
{
    Labels labels;
    for (const QJsonValue &element : records) {
        const QJsonObject record = element.toObject();
        labels.append({GetJsonInt(record, "id"), GetJsonInt(record, "type"), GetJsonString(record, "labelName"),
                       GetJsonString(record, "branchId")});
    }
    return labels;
}

QJsonArray labelsToJson(const Labels &labels)
{
    QJsonArray records;
    for (const Label &label : labels) {
        records.append(QJsonObject{
            {"id", label.id}, {"type", label.type}, {"labelName", label.name}, {"branchId", label.branchId}});
    }
    return records;
}

QVariantList idsOf(const Labels &labels)
{
    QVariantList ids;
    for (const Label &label : labels)
        ids.append(label.id);
    return ids;
}

std::optional<Labels> labelsOfReply(const QJsonObject &reply)
{
    if (reply.value("code") != 200 || !reply.value("data").isArray())
        return {};
    return labelsFromJson(reply.value("data").toArray());
}

QString labelText(const QString &name)
{
    const bool isPreset = std::find(presetLabelNames.begin(), presetLabelNames.end(), name) != presetLabelNames.end();
    return isPreset ? QCoreApplication::translate("WgtDeviceLabel", name.toUtf8()) : name;
}

QString presetLabelIcon(int number)
{
    const QStringList files = {"icon_ncyh.svg", "icon_shangpu.svg", "icon_shequ.svg", "icon_ggcs.svg"};
    const QString file = files.value(number - 1);
    return file.isEmpty() ? file : ":/DevLabel/Assets/Image/DevLabel/" + file;
}

LabelLimits LabelLimits::fetch()
{
    QJsonObject config;
    BmsNetClient::getCameraLabelConfig(config);
    const QJsonObject limits = config.value("cameraLabelConfig").toObject();
    return {GetJsonInt(limits, "updateCameraNum"), GetJsonInt(limits, "branchLabelMaxNum"),
            GetJsonInt(limits, "cameraLabelMaxNum")};
}

void keepLabels(DeviceInfo &device, const Labels &labels)
{
    device.setLabelList(idsOf(labels));
    device.setLabelName(labels.value(0).name);
    device.setLabels(labelsToJson(labels));
}

void announceLabelChange()
{
    emit QvDataCore::Instance()->signalNotifyStoreTreeLayoutChange();
    emit QvDataCore::Instance()->signalNotifySortRoleChange();
}

void reportFailedLabelChange()
{
    ShowToast(ToastError,
              QCoreApplication::translate("WgtDeviceLabel", "The change could not be saved, please try again"),
              nullptr);
}
