#include "IniFile.h"

#include <strings.h>

#include <sstream>

namespace config {

namespace {

std::string trimmed(const std::string &text)
{
    const char blanks[] = " \t\r";
    const auto start = text.find_first_not_of(blanks);
    return start == std::string::npos ? "" : text.substr(start, text.find_last_not_of(blanks) + 1 - start);
}

bool isSameName(const std::string &left, const std::string &right)
{
    return strcasecmp(left.c_str(), right.c_str()) == 0;
}

} // namespace

IniFile::IniFile(const std::string &content)
{
    std::istringstream lines(content);
    for (std::string line; std::getline(lines, line);)
        m_lines.push_back(line);
}

std::string IniFile::content() const
{
    std::string content;
    for (const std::string &line : m_lines)
        content += line + "\n";
    return content;
}

IniFile::Place IniFile::find(const std::string &section, const std::string &key) const
{
    Place place;
    for (std::size_t i = 0; i < m_lines.size(); ++i) {
        const std::string line = trimmed(m_lines[i]);
        const bool isInSection = place.sectionEnd > 0;
        if (!line.empty() && line.front() == '[') {
            if (isInSection)
                break;
            place.sectionEnd = isSameName(line, "[" + section + "]") ? i + 1 : 0;
        } else if (isInSection && !line.empty()) {
            place.sectionEnd = i + 1;
            const auto sign = line.find('=');
            if (sign != std::string::npos && isSameName(trimmed(line.substr(0, sign)), key)) {
                place.key = i;
                break;
            }
        }
    }
    return place;
}

std::string IniFile::value(const std::string &section, const std::string &key, const std::string &ifMissing) const
{
    const std::size_t line = find(section, key).key;
    return line == 0 ? ifMissing : trimmed(m_lines[line].substr(m_lines[line].find('=') + 1));
}

void IniFile::setValue(const std::string &section, const std::string &key, const std::string &value)
{
    const Place place = find(section, key);
    const bool hasCarriageReturns = !m_lines.empty() && !m_lines[0].empty() && m_lines[0].back() == '\r';
    const std::string lineEnd = hasCarriageReturns ? "\r" : "", line = key + "=" + value + lineEnd;
    if (place.key > 0)
        m_lines[place.key] = line;
    else if (place.sectionEnd > 0)
        m_lines.insert(m_lines.begin() + place.sectionEnd, line);
    else
        m_lines.insert(m_lines.end(), {"[" + section + "]" + lineEnd, line});
}

} // namespace config
