#include <Brannock/QvInIConfig.h>

#include "ConfigFolder.h"
#include "IniFile.h"
#include "Utf8.h"

#include <PlatformOs/Folders.h>

namespace {

const char fileName[] = "appconfig.ini", section[] = "Config", key[] = "Language";
constexpr std::size_t longestName = 23;

config::IniFile readFile()
{
    std::string content;
    os::readFile(os::settingsFile(fileName), content);
    return config::IniFile(content);
}

} // namespace

QvInIConfig *InIConfigInstance()
{
    static QvInIConfig *const instance = new QvInIConfig;
    return instance;
}

QvInIConfig::QvInIConfig() : m_language(config::beginningOf(readFile().value(section, key, "chinese"), longestName)) {}

void QvInIConfig::SetLanguage(const std::string &language)
{
    m_language = language;
    config::IniFile file = readFile();
    file.setValue(section, key, language);
    os::replaceFile(config::fileToWrite(fileName), file.content());
}

namespace qv {

const char *GetLanguage()
{
    return InIConfigInstance()->Language().c_str();
}

void SetLanguage(const char *language)
{
    InIConfigInstance()->SetLanguage(language);
}

} // namespace qv
