#pragma once

#include <Brannock/Export.h>

#include <string>

// The language of the user interface, "chinese" or "english", kept in config/appconfig.ini. Belongs to the GUI thread.
class BRANNOCK_API QvInIConfig
{
public:
    QvInIConfig();

    const std::string &Language() const { return m_language; }

    // Writes it to the file at once. Text that is already on the screen does not change.
    void SetLanguage(const std::string &language);

private:
    std::string m_language;
};

// The process-wide instance, never null.
BRANNOCK_API QvInIConfig *InIConfigInstance();

namespace qv {

// The string stays until the next SetLanguage.
BRANNOCK_API const char *GetLanguage();
BRANNOCK_API void SetLanguage(const char *language);

} // namespace qv
