#include "records/JxDeviceConfig.h"

#include "records/JsonValues.h"
#include "records/VideoQuality.h"

namespace {

template <typename Record>
std::unique_ptr<Record> recordOf(const QJsonObject &object, const char *key)
{
    auto record = std::make_unique<Record>();
    record->fromJson(GetJsonObject(object, key));
    return record;
}

std::unique_ptr<JxAlarmConfig> alarmOf(const QJsonObject &alarms, const char *key)
{
    return GetJsonObject(alarms, key).isEmpty() ? nullptr : recordOf<JxAlarmConfig>(alarms, key);
}

} // namespace

void JxImageConfig::fromJson(const QJsonObject &image)
{
    horflip = GetJsonBool(image, "horflip");
    verflip = GetJsonBool(image, "verflip");
}

void JxVideoEncoding::fromJson(const QJsonObject &encoding)
{
    encrypt = GetJsonBool(encoding, "encrypt");
    fps = GetJsonInt(encoding, "fps");
    width = GetJsonInt(encoding, "width");
    gop = GetJsonInt(encoding, "gop");
    bitrate = GetJsonInt(encoding, "bitrate");
    encoder = GetJsonString(encoding, "encoder");
    quality = GetJsonString(encoding, "quality");
    if (quality == "fhd")
        quality = "hd";
    height = GetJsonInt(encoding, "height");
}

int JxVideoEncoding::qualityCode() const
{
    const int code = videoQualityCode(quality);
    return code >= 0 ? code : videoQualityCode("hd");
}

void JxAudioEncoding::fromJson(const QJsonObject &encoding)
{
    samplePerFrame = GetJsonInt(encoding, "sample_per_frame");
    sampleRate = GetJsonInt(encoding, "sample_rate");
    channel = GetJsonInt(encoding, "channel");
    bitrate = GetJsonInt(encoding, "bitrate");
    bitsPerSample = GetJsonInt(encoding, "bits_per_sample");
    encoder = GetJsonString(encoding, "encoder");
}

void JxAlarmConfig::fromJson(const QJsonObject &alarm)
{
    sensitivity = GetJsonInt(alarm, "sensitivity");
    on = GetJsonBool(alarm, "on");
}

void JxAlarms::fromJson(const QJsonObject &alarms)
{
    voice = alarmOf(alarms, "voice");
    motion = alarmOf(alarms, "motion");
    cry = alarmOf(alarms, "cry");
    body = alarmOf(alarms, "body");
}

void JxSwitchSchedule::fromJson(const QJsonObject &schedule)
{
    startTime = GetJsonString(schedule, "start_time");
    shutdownTime = GetJsonString(schedule, "shutdown_time");
    on = GetJsonBool(schedule, "on");
    repeat.clear();
    for (const QJsonValue &day : GetJsonArray(schedule, "repeat"))
        repeat.append(day.toString());
}

void JxAutoReboot::fromJson(const QJsonObject &reboot)
{
    lastReboot = GetJsonString(reboot, "last_reboot");
    start = GetJsonString(reboot, "start");
    end = GetJsonString(reboot, "end");
    cycle = GetJsonInt64(reboot, "cycle");
    on = GetJsonBool(reboot, "on");
}

void JxDeviceChannel::fromJson(const QJsonObject &channel)
{
    audioOutVolume = GetJsonInt(channel, "audio_out_volume");
    image = recordOf<JxImageConfig>(channel, "image");
    trace = GetJsonBool(channel, "trace");
    videoEncoding = recordOf<JxVideoEncoding>(channel, "video_encoding");
    audioEncoding = recordOf<JxAudioEncoding>(channel, "audio_encoding");
    alarms = recordOf<JxAlarms>(channel, "alarms");
    switchSchedule = recordOf<JxSwitchSchedule>(channel, "switch_schedule");
    on = GetJsonBool(channel, "on");
}

void JxDeviceConfig::fromJson(const QJsonObject &config)
{
    led = GetJsonBool(config, "led");
    logLevel = GetJsonInt(config, "log_level");
    tz = GetJsonInt(config, "tz");
    autoReboot = recordOf<JxAutoReboot>(config, "auto_reboot");
    channels.clear();
    const QJsonObject described = GetJsonObject(config, "channels");
    for (const QString &key : described.keys()) {
        channels.push_back(std::make_unique<JxDeviceChannel>());
        channels.back()->fromJson(described[key].toObject());
        channels.back()->channelKey = key;
    }
}
