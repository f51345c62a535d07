#pragma once

#include <QString>
#include <QVariant>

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

    // Returns a Result. Whatever has failed, a device whose record is offline gives Offline.
    int getDeviceDetailInfo(QString deviceId);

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

    bool m_skipRemoteQuery = false;
    int m_failureReason = NoLiveAddress;
    int m_videoQuality = 0;
    QString m_videoUrl;
};
