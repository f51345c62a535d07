#pragma once

#include <QString>
#include <QVariant>

#include <functional>

class DeviceInfo;

// Refreshes the registry record of a device just before it is played, and reduces the outcome to one code that the
// video wall can show. One thread uses a helper; its requests block that thread.
class DeviceStatusHelper
{
public:
    enum Result : int {
        Usable = 0,
        NotUsable = -1, // also for an unknown family
        NoLiveAddress = 516,
        QueryFailed = 518,
        Offline = 521,
        NotPlayable = 522, // switched off or asleep
        NoDeviceData = 523,
        NoInternet = 0x7F000003
    };

    // Lets national-standard and Jx devices count as usable without any request.
    void setSkipRemoteQuery(bool skip) { m_skipRemoteQuery = skip; }

    // For own-family devices: called during the refresh, once the device's token is in its record.
    void setTokenCallback(std::function<void()> callback) { m_onToken = std::move(callback); }

    // Returns a Result. Whatever has failed, a device whose record is offline gives Offline.
    int getDeviceDetailInfo(QString deviceId);

    // Whether the last refresh of an own-family device got a response, and so says something about the device.
    bool hasResponse() const { return m_hasResponse; }

    // Whether an own-family device was usable when it was refreshed a while ago, and nothing has been heard since.
    static bool wasUsable(const DeviceInfo &device);

    // Refreshes an own-family device that has not been watched yet, or not for half a day: a day's recordings depend on
    // its time zone. Does not wait long for it.
    static void readMissingDetails(const QString &deviceId);

    // Fetches a new live address of a Jx device. Returns Usable, NoLiveAddress, Offline or NotPlayable.
    int refreshJxVideoUrl(QString deviceId);

    // Of a Jx device: the signed stream address (empty after a failure) and the code of the configured quality.
    void getVideoUrl(QString &url) const { url = m_videoUrl; }
    int getVideoQuality() const { return m_videoQuality; }

    // The play state for a failed refresh, and its last stored reason: NoLiveAddress, Offline or NotPlayable.
    void getStatus(int &kind, QVariant &value) const;

private:
    int refreshByFamily(const QString &deviceId, DeviceInfo &device);
    int refreshJxDevice(const QString &deviceId, DeviceInfo &device);
    int fetchVideoUrl(const QString &macId, DeviceInfo &device);
    void readJxSettings(const QString &deviceId, DeviceInfo &device);

    std::function<void()> m_onToken;
    bool m_skipRemoteQuery = false;
    bool m_hasResponse = false;
    int m_failureReason = NoLiveAddress;
    int m_videoQuality = 0;
    QString m_videoUrl;
};
