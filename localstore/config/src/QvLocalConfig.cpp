#include <Brannock/QvLocalConfig.h>

#include "ConfigFolder.h"
#include "JsonMember.h"

#include <PlatformOs/Folders.h>
#include <Tervain/Logger.h>

#include <cstdio>
#include <filesystem>
#include <utility>

namespace {

const char fileName[] = "app_loaclconfig.json"; // misspelt as in existing files

std::string mediaFolder(const char *name)
{
    return os::documentsFolder() + "/Orvane/" + name;
}

// The client reads its settings before it has a logger, so this goes to the terminal.
void report(const char *function, const std::string &problem)
{
    if (*GetLogInstance())
        Log::warn(function, "{}", problem);
    else
        std::fprintf(stderr, "%s\n", problem.c_str());
}

void save(const std::string &path, const nlohmann::ordered_json &settings)
{
    const std::string content = settings.dump(4, ' ', false, nlohmann::json::error_handler_t::replace);
    if (!os::replaceFile(path, content))
        report("QvLocalConfig::SaveJsonFile", path + ": this file cannot be written, so the settings are not kept");
}

// An empty object when the file holds none; then `problem` says what is wrong with it.
nlohmann::json readSettings(const std::string &path, std::string &content, std::string &problem)
{
    if (!os::readFile(path, content)) {
        problem = "It cannot be read. ";
        return nlohmann::json::object();
    }
    try {
        nlohmann::json settings = nlohmann::json::parse(content);
        if (settings.is_object())
            return settings;
        problem = "It holds no JSON object. ";
    } catch (const nlohmann::json::exception &error) {
        problem = std::string(error.what()) + ". ";
    }
    return nlohmann::json::object();
}

void CreatePathFolders(const std::string &path)
{
    if (path.size() >= 3 && path.front() == '/')
        os::makeFolder(path);
}

} // namespace

QvLocalConfig *localConfigInstance()
{
    // Never destroyed, as exit handlers may still ask.
    static QvLocalConfig *const instance = new QvLocalConfig;
    return instance;
}

QvLocalConfig::QvLocalConfig()
    : m_filePath(config::fileToWrite(fileName))
    , m_recordPath(mediaFolder("Record"))
    , m_capturePath(mediaFolder("Capture"))
{
    Log::info("QvLocalConfig::QvLocalConfig", "{}", m_filePath);
    // A file beside the programs is ignored when we can't write there: it would name an administrator's folders.
    std::error_code unreadable;
    if (std::filesystem::exists(m_filePath, unreadable)) {
        ReadJsonFile(m_filePath);
    } else {
        CreateJsonFile(m_filePath);
        Log::info("QvLocalConfig::QvLocalConfig", "ERROR {}", m_filePath);
    }
}

void QvLocalConfig::CreateJsonFile(const std::string &path)
{
    m_alarmListPath = mediaFolder("AlarmList");
    for (const std::string &folder : {m_recordPath, m_capturePath, m_alarmListPath})
        CreatePathFolders(folder);

    // The platform and the sign-in method are left out, so they follow the defaults until the user saves.
    save(path, {{"recordPath", m_recordPath},
                {"capturePath", m_capturePath},
                {"showDevTool", m_showDevTool},
                {"devToolPath", m_devToolPath},
                {"addDeviceIndex", m_addDeviceIndex},
                {"alarmListPath", m_alarmListPath},
                {"isShowAlarmListPathConfig", m_isShowAlarmListPathConfig},
                {"isShowAlarmListDownload", m_isShowAlarmListDownload}});
}

void QvLocalConfig::ReadJsonFile(const std::string &path)
{
    std::string content, problem;
    const nlohmann::json settings = readSettings(path, content, problem);
    const auto take = [&](const char *name, auto &value) {
        if (!config::readMember(settings, name, value))
            problem += std::string("\"") + name + "\" holds a value of another kind. ";
    };
    take("recordPath", m_recordPath);
    take("capturePath", m_capturePath);
    take("showDevTool", m_showDevTool);
    take("devToolPath", m_devToolPath);
    take("addDeviceIndex", m_addDeviceIndex);
    take("loginType", m_loginType);
    take("isOnline", m_isOnline);
    take("alarmListPath", m_alarmListPath);
    take("isShowAlarmListDownload", m_isShowAlarmListDownload);
    take("isShowAlarmListPathConfig", m_isShowAlarmListPathConfig);
    if (!problem.empty()) {
        // Keep a copy: the next save replaces the file, which its owner may still want to repair.
        const std::string copy = path + ".faulty";
        const bool isKept = !content.empty() && os::replaceFile(copy, content);
        const std::string outcome = isKept ? "What it holds is kept in " + copy + "." : "";
        report("QvLocalConfig::ReadJsonFile", path + ": " + problem + "The defaults hold instead. " + outcome);
    }

    CreatePathFolders(m_recordPath);
    CreatePathFolders(m_capturePath);
    Log::info("QvLocalConfig::ReadJsonFile", "{}", path);
}

void QvLocalConfig::SaveJsonFile() const
{
    save(m_filePath, {{"recordPath", m_recordPath},
                      {"capturePath", m_capturePath},
                      {"showDevTool", m_showDevTool},
                      {"devToolPath", m_devToolPath},
                      {"addDeviceIndex", m_addDeviceIndex},
                      {"loginType", m_loginType},
                      {"isOnline", m_isOnline ? 1 : 0},
                      {"alarmListPath", m_alarmListPath},
                      {"isShowAlarmListDownload", m_isShowAlarmListDownload},
                      {"isShowAlarmListPathConfig", m_isShowAlarmListPathConfig}});
}

std::string QvLocalConfig::GetRecordPath() const
{
    CreatePathFolders(m_recordPath);
    return m_recordPath;
}

std::string QvLocalConfig::GetCapturePath() const
{
    CreatePathFolders(m_capturePath);
    return m_capturePath;
}

std::string QvLocalConfig::GetAlarmListPath() const
{
    CreatePathFolders(m_alarmListPath);
    return m_alarmListPath;
}

std::string QvLocalConfig::GetShowDevTool() const
{
    return m_showDevTool;
}

std::string QvLocalConfig::GetDevToolPath() const
{
    return m_devToolPath;
}

std::int32_t QvLocalConfig::GetCurAddDeviceIndex() const
{
    return m_addDeviceIndex;
}

std::int32_t QvLocalConfig::GetLoginType() const
{
    return m_loginType;
}

bool QvLocalConfig::IsOnlinePlatForm() const
{
    return m_isOnline;
}

bool QvLocalConfig::IsShowAlarmListPathConfig() const
{
    return m_isShowAlarmListPathConfig;
}

bool QvLocalConfig::IsShowAlarmListDownload() const
{
    return m_isShowAlarmListDownload;
}

void QvLocalConfig::SetRecordPath(std::string path)
{
    m_recordPath = std::move(path);
}

void QvLocalConfig::SetCapturePath(std::string path)
{
    m_capturePath = std::move(path);
}

void QvLocalConfig::SetAlarmListPath(std::string path)
{
    m_alarmListPath = std::move(path);
}

void QvLocalConfig::SetCurAddDeviceIndex(std::int32_t index)
{
    m_addDeviceIndex = index;
}

void QvLocalConfig::SetShowAlarmListPathConfig(bool isShown)
{
    m_isShowAlarmListPathConfig = isShown;
}

void QvLocalConfig::SetShowAlarmListDownload(bool isShown)
{
    m_isShowAlarmListDownload = isShown;
}
