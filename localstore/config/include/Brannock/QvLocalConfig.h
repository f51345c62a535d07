#pragma once

#include <Brannock/Export.h>

#include <cstdint>
#include <string>

// The client's settings on this machine: folders, the chosen platform, the sign-in method. Read once from
// config/app_loaclconfig.json, which is created at the first start. Strings are UTF-8.
//
// Changes take effect at once but reach the file only with SaveJsonFile. Only the GUI thread may change them; while
// nothing changes, any thread may read.
class BRANNOCK_API QvLocalConfig
{
public:
    QvLocalConfig();

    // These three create the folder that they name when it is missing.
    std::string GetRecordPath() const;
    std::string GetCapturePath() const;
    std::string GetAlarmListPath() const; // empty while none is chosen

    std::string GetShowDevTool() const; // "true" turns the developer tools of embedded pages on
    std::string GetDevToolPath() const;
    std::int32_t GetCurAddDeviceIndex() const; // into the city list; -1 for none
    std::int32_t GetLoginType() const;         // 0 with a verification code, else with a password
    bool IsOnlinePlatForm() const;             // the production platform, not the staging one
    bool IsShowAlarmListPathConfig() const;
    bool IsShowAlarmListDownload() const;

    void SetRecordPath(std::string path);
    void SetCapturePath(std::string path);
    void SetAlarmListPath(std::string path);
    void SetCurAddDeviceIndex(std::int32_t index);
    void SetShowAlarmListPathConfig(bool isShown);
    void SetShowAlarmListDownload(bool isShown);

    void SaveJsonFile() const;

private:
    void CreateJsonFile(const std::string &path);
    void ReadJsonFile(const std::string &path);

    std::string m_filePath;
    std::string m_recordPath;
    std::string m_capturePath;
    std::string m_alarmListPath;
    std::string m_showDevTool = "false";
    std::string m_devToolPath;
    std::int32_t m_addDeviceIndex = -1;
    std::int32_t m_loginType = 0;
    bool m_isOnline = true;
    bool m_isShowAlarmListPathConfig = true;
    bool m_isShowAlarmListDownload = false;
};

// The settings of this process, never null.
BRANNOCK_API QvLocalConfig *localConfigInstance();
