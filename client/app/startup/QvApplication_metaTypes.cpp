#include "app/startup/QvApplication.h"

#include "cloudapi/settings/DeviceSettings.h"
#include "globals/ValueTypes.h"
#include "globals/VideoTypes.h"
#include "records/Qv_DEVICE_INFO.h"
#include "restmgr/JxHttpData.h"

#include <Pennock/Records.h>

class ModelDeviceInfo;

// The types that travel in queued signals, under the names that the signals use. Tree nodes and the responses of the
// data core are registered where they are defined.
void QvApplication::registerMetaTypes()
{
    registerVideoTypes();
    qRegisterMetaType<quint64>("QvUInt64");
    qRegisterMetaType<QvInt64>("QvInt64");
    qRegisterMetaType<QvUInt32>("QvUInt32");
    qRegisterMetaType<qint32>("QvInt32");
    qRegisterMetaType<Qv_DEVICE_INFO>("Qv_DEVICE_INFO");
    qRegisterMetaType<std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED>>(
        "std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED>");
    qRegisterMetaType<qv::NIGHT_VISION_STATUS>("qv::NIGHT_VISION_STATUS");
    qRegisterMetaType<qv::TURNOFF_SCHEDULE_SETTING>("qv::TURNOFF_SCHEDULE_SETTING");
    qRegisterMetaType<std::string>("std::string");
    qRegisterMetaType<std::vector<StruHistoryInfo>>("std::vector<StruHistoryInfo>");
    qRegisterMetaType<QVector<std::shared_ptr<ModelDeviceInfo>>>("QVector<std::shared_ptr<ModelDeviceInfo>>");
    qRegisterMetaType<LOGIN_MODE_TYPE>("LOGIN_MODE_TYPE");
    qRegisterMetaType<QVector<QString>>("QVector<QString>");
}
