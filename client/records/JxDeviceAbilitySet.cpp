#include "records/JxDeviceAbilitySet.h"

#include "records/JsonValues.h"
#include "records/VideoQuality.h"

namespace {

QStringList defaultQualities()
{
    return {"ld", "sd", "hd"};
}

} // namespace

void JxDeviceAbilitySet::fromJson(const QJsonObject &abilities)
{
    const QJsonObject alarms = GetJsonObject(abilities, "alarms");
    alarmBody = GetJsonBool(alarms, "body");
    alarmCross = GetJsonBool(alarms, "cross");
    alarmCry = GetJsonBool(alarms, "cry");
    alarmFace = GetJsonBool(alarms, "face");
    alarmIo = GetJsonBool(alarms, "io");
    alarmMotion = GetJsonBool(alarms, "motion");
    alarmVoice = GetJsonBool(alarms, "voice");

    audioOut = GetJsonBool(abilities, "audio_out");
    autoReboot = GetJsonBool(abilities, "auto_reboot");
    battery = GetJsonBool(abilities, "battery");
    cloudRecord = GetJsonBool(abilities, "cloud_record");
    firmwareDownloadHttps = GetJsonBool(abilities, "firmware_download_https");
    ivrs = GetJsonBool(abilities, "ivrs");
    led = GetJsonBool(abilities, "led");
    lodUploadHttps = GetJsonBool(abilities, "lod_upload_https");
    mediaProtocol = GetJsonString(abilities, "media_protocol");
    picUploadHttps = GetJsonBool(abilities, "pic_upload_https");
    ptz = GetJsonBool(abilities, "ptz");
    switchSupported = GetJsonBool(abilities, "switch");
    trace = GetJsonBool(abilities, "trace");
    videoEncrypt = GetJsonBool(abilities, "video_encrypt");
    const QString qualities = GetJsonString(abilities, "video_quality");
    videoQuality = qualities.isEmpty() ? defaultQualities() : qualities.split(',');
    voiceOut = GetJsonBool(abilities, "voice_out");
}

QList<int> JxDeviceAbilitySet::videoQualityCodes() const
{
    QList<int> codes;
    for (const QString &name : videoQuality.isEmpty() ? defaultQualities() : videoQuality) {
        if (const int code = videoQualityCode(name); code >= 0)
            codes.append(code);
    }
    return codes;
}
