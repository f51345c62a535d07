#pragma once

#include <string>
#include <vector>

namespace config {

// An INI file: sections in brackets with "key=value" lines. Names are case-insensitive. A change leaves every other
// line as it is.
class IniFile
{
public:
    explicit IniFile(const std::string &content);

    std::string value(const std::string &section, const std::string &key, const std::string &ifMissing) const;
    void setValue(const std::string &section, const std::string &key, const std::string &value);

    std::string content() const;

private:
    struct Place
    {
        std::size_t key = 0;        // the key's line; 0 when it is missing (line 0 can never be a key's)
        std::size_t sectionEnd = 0; // the line behind the section's last one; 0 when the section is missing
    };
    Place find(const std::string &section, const std::string &key) const;

    std::vector<std::string> m_lines;
};

} // namespace config
