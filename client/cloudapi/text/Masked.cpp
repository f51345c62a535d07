#include "cloudapi/text/Masked.h"

#include <algorithm>
#include <cctype>

namespace qv {

namespace {

bool isLetter(char character)
{
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
}

bool isNameCharacter(char character)
{
    return isLetter(character) || (character >= '0' && character <= '9') || character == '_' || character == '-';
}

// The services write their names in many ways: "userToken", "product_key", "Accept-AccessKey", "secert".
bool isSecretName(const std::string &name)
{
    std::string letters;
    for (const char character : name) {
        if (isLetter(character))
            letters += static_cast<char>(character | 0x20); // in lower case
    }
    for (const char *part : {"token", "pwd", "password", "secret", "secert", "verifycode", "accesskey", "productkey",
                             "securitykey", "signature", "cookie", "sessionid", "credential"}) {
        if (letters.find(part) != std::string::npos)
            return true;
    }
    return false;
}

// Copies a text and leaves out what follows the names of secrets.
class Masking
{
public:
    explicit Masking(const std::string &text) : m_text(text), m_isJson(here() == '{' || here() == '[') {}

    std::string result()
    {
        std::string masked;
        std::size_t copied = 0;
        while (m_place < m_text.size()) {
            const std::size_t name = m_place;
            while (isNameCharacter(here()))
                ++m_place;
            if (m_place == name) {
                moveTo(m_place + 1);
                continue;
            }
            const std::size_t nameEnd = m_place;
            const Kind kind = skipToValue();
            if (kind == None || !isSecret(m_text.substr(name, nameEnd - name)))
                continue;
            const std::size_t end = kind == Member ? endOfMember() : endOfLine(kind == Parameter ? "&\r\n" : "\r\n");
            if (end == m_place)
                continue;
            masked.append(m_text, copied, m_place - copied) += "***";
            copied = end;
            moveTo(end);
        }
        return masked.append(m_text, copied);
    }

private:
    enum Kind { None, Member, Header, Parameter };

    char here() const { return m_place < m_text.size() ? m_text[m_place] : '\0'; }

    // The place is that of the value. A whole request counts too when it is enciphered: many know the key.
    bool isSecret(const std::string &name) const
    {
        return isSecretName(name) || (name == "jsonObject" && std::isxdigit(static_cast<unsigned char>(here())));
    }

    void moveTo(std::size_t place)
    {
        for (; m_place < place; ++m_place)
            m_isInString ^= here() == '"' && (m_place == 0 || m_text[m_place - 1] != '\\');
    }

    // In JSON that stands in a JSON string a quote has backslashes before it, which count as part of it. Returns its
    // length, 0 when there is none.
    std::size_t skipQuote()
    {
        const std::size_t start = m_place, quote = m_text.find_first_not_of('\\', start);
        if (quote == std::string::npos || m_text[quote] != '"')
            return 0;
        moveTo(quote + 1);
        return m_place - start;
    }

    void skipBlanks(bool isMember)
    {
        while (here() == ' ' || (isMember && std::isspace(static_cast<unsigned char>(here()))))
            ++m_place;
    }

    // Tells of what kind the value is; there is none when what lies behind is no name.
    Kind skipToValue()
    {
        const bool isMember = skipQuote() > 0;
        skipBlanks(isMember);
        const char sign = here();
        if (sign != ':' && (sign != '=' || isMember))
            return None;
        ++m_place;
        skipBlanks(isMember);
        return isMember ? Member : sign == ':' ? Header : Parameter;
    }

    std::size_t endOfMember()
    {
        if (const std::size_t quoteLength = skipQuote())
            return endOfString(quoteLength);
        if (here() == '[' || here() == '{')
            return endOfBrackets();
        return std::min(m_text.find_first_of(",}] \r\n", m_place), m_text.size());
    }

    std::size_t endOfLine(std::string ends) const
    {
        if (m_isJson && m_isInString) // an address, whose last parameter ends with it
            ends += '"';
        return std::min(m_text.find_first_of(ends, m_place), m_text.size());
    }

    // Each level of strings doubles the backslashes: a quote ends the value when it has those of the first quote, and
    // none or whole pairs beside them.
    std::size_t endOfString(std::size_t quoteLength) const
    {
        std::size_t backslashes = 0;
        for (std::size_t place = m_place; place < m_text.size(); ++place) {
            if (m_text[place] == '"' && backslashes % (2 * quoteLength) == quoteLength - 1)
                return place + 1 - quoteLength;
            backslashes = m_text[place] == '\\' ? backslashes + 1 : 0;
        }
        return m_text.size();
    }

    std::size_t endOfBrackets() const
    {
        int depth = 0;
        for (std::size_t place = m_place; place < m_text.size(); ++place) {
            const char character = m_text[place];
            depth += character == '[' || character == '{';
            depth -= character == ']' || character == '}';
            if (depth == 0)
                return place + 1;
        }
        return m_text.size();
    }

    const std::string &m_text;
    std::size_t m_place = 0;
    const bool m_isJson;
    bool m_isInString = false;
};

} // namespace

std::string maskSecrets(const std::string &text)
{
    return Masking(text).result();
}

} // namespace qv
