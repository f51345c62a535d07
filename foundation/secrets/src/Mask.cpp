#include <Secrets/Mask.h>

#include <algorithm>
#include <cctype>
#include <initializer_list>

namespace secrets {

namespace {

bool isLetter(char character)
{
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
}

bool isNameCharacter(char character)
{
    return isLetter(character) || (character >= '0' && character <= '9') || character == '_' || character == '-';
}

enum class Secret { None, Token, Password };

// The services spell their names in many ways: "userToken", "product_key", "Accept-AccessKey", "secert".
Secret secretNamed(std::string_view name)
{
    std::string letters;
    for (const char character : name) {
        if (isLetter(character))
            letters += static_cast<char>(character | 0x20); // lower case
    }
    const auto containsAny = [&](std::initializer_list<std::string_view> words) {
        return std::any_of(words.begin(), words.end(),
                           [&](std::string_view word) { return letters.find(word) != std::string::npos; });
    };
    if (containsAny({"pwd", "passwd", "password"}))
        return Secret::Password;
    if (containsAny({"token", "secret", "secert", "verifycode", "smscode", "accesskey", "productkey", "securitykey",
                     "privatekey", "encrykey", "signature", "eventsign", "cookie", "sessionid", "credential"}))
        return Secret::Token;
    // A signature over a short verification code gives the code away; "client_id" carries the access or product key.
    if (letters == "sig" || letters == "sign" || letters == "clientid" || letters == "authorization" ||
        letters == "proxyauthorization")
        return Secret::Token;
    return Secret::None;
}

// Scans a line once and copies everything but the secrets.
class Masker
{
public:
    explicit Masker(std::string_view line) : m_line(line) {}

    std::string result()
    {
        while (m_position < m_line.size()) {
            const std::size_t start = m_position;
            while (isNameCharacter(current()))
                ++m_position;
            if (m_position == start)
                advanceTo(m_position + 1);
            else if (current() == ':' && m_line.substr(m_position, 3) == "://")
                maskUserOfUrl();
            else
                maskValueOf(m_line.substr(start, m_position - start));
        }
        return std::move(m_masked.append(m_line.substr(m_copied)));
    }

private:
    enum Syntax { NoValue, Member, Header, Parameter };

    char current() const { return m_position < m_line.size() ? m_line[m_position] : '\0'; }

    std::size_t findFirstOf(std::string_view characters) const
    {
        return std::min(m_line.find_first_of(characters, m_position), m_line.size());
    }

    // Keeps track of JSON strings, since a URL inside one ends with it. Quotes outside JSON mean nothing.
    void advanceTo(std::size_t position)
    {
        for (; m_position < position; ++m_position) {
            const char character = current();
            if (character == '"' && m_jsonDepth > 0)
                m_isInString ^= m_line[m_position - 1] != '\\';
            else if (character == '{' && !m_isInString)
                ++m_jsonDepth;
            else if (character == '}' && !m_isInString && m_jsonDepth > 0)
                --m_jsonDepth;
        }
    }

    void maskUpTo(std::size_t end)
    {
        if (end == m_position)
            return;
        m_masked.append(m_line.substr(m_copied, m_position - m_copied)) += "***";
        m_copied = end;
        advanceTo(end);
    }

    void maskUserOfUrl()
    {
        m_position += 3;
        const std::size_t at = m_line.substr(m_position, findFirstOf("/\" \r\n") - m_position).rfind('@');
        if (at != std::string_view::npos)
            maskUpTo(m_position + at);
    }

    void maskValueOf(std::string_view name)
    {
        const Syntax syntax = skipToValue();
        if (syntax == NoValue)
            return;
        // An encrypted request is a secret too: its key is widely known.
        const bool isEncrypted = name == "jsonObject" && std::isxdigit(static_cast<unsigned char>(current()));
        // A camera's Wi-Fi password is the member "key". Elsewhere the word is too common to mean a secret.
        const bool isWifiKey = syntax == Member && name == "key";
        const Secret secret = isEncrypted || isWifiKey ? Secret::Token : secretNamed(name);
        if (secret == Secret::None)
            return;
        if (syntax == Member)
            maskUpTo(endOfMember());
        else if (syntax == Parameter && secret == Secret::Token)
            maskUpTo(findFirstOf("&,\" \r\n"));
        else // Forms are sent unescaped, so a password may contain any separator.
            maskUpTo(m_isInString ? endOfString(1) : findFirstOf("\r\n"));
    }

    // In JSON nested in a JSON string, a quote is preceded by backslashes. Returns the length of the quote including
    // those, or 0 when there is no quote.
    std::size_t skipQuote()
    {
        if (current() != '"' && current() != '\\')
            return 0;
        const std::size_t start = m_position, quote = m_line.find_first_not_of('\\', start);
        if (quote == std::string_view::npos || m_line[quote] != '"')
            return 0;
        advanceTo(quote + 1);
        return m_position - start;
    }

    void skipSpaces(bool isMember)
    {
        while (current() == ' ' || (isMember && std::isspace(static_cast<unsigned char>(current()))))
            ++m_position;
    }

    Syntax skipToValue()
    {
        const bool isMember = skipQuote() > 0;
        skipSpaces(isMember);
        const char separator = current();
        if (separator != ':' && (separator != '=' || isMember))
            return NoValue;
        ++m_position;
        if (separator == ':' && current() == ':') // a qualified function name
            return NoValue;
        skipSpaces(isMember);
        return isMember ? Member : separator == ':' ? Header : Parameter;
    }

    std::size_t endOfMember()
    {
        if (const std::size_t quoteLength = skipQuote())
            return endOfString(quoteLength);
        if (current() == '[' || current() == '{')
            return endOfBrackets();
        return findFirstOf(",}] \r\n");
    }

    // Each level of nesting doubles the backslashes. A quote closes the string when it has as many as the opening
    // quote, apart from escaped backslashes before it.
    std::size_t endOfString(std::size_t quoteLength) const
    {
        std::size_t backslashes = 0;
        for (std::size_t i = m_position; i < m_line.size(); ++i) {
            if (m_line[i] == '"' && backslashes % (2 * quoteLength) == quoteLength - 1)
                return i + 1 - quoteLength;
            backslashes = m_line[i] == '\\' ? backslashes + 1 : 0;
        }
        return m_line.size();
    }

    std::size_t endOfBrackets() const
    {
        int depth = 0;
        for (std::size_t i = m_position; i < m_line.size(); ++i) {
            depth += m_line[i] == '[' || m_line[i] == '{';
            depth -= m_line[i] == ']' || m_line[i] == '}';
            if (depth == 0)
                return i + 1;
        }
        return m_line.size();
    }

    const std::string_view m_line;
    std::size_t m_position = 0;
    std::string m_masked;
    std::size_t m_copied = 0; // the line up to here is in m_masked
    int m_jsonDepth = 0;
    bool m_isInString = false;
};

} // namespace

std::string mask(std::string_view line)
{
    return Masker(line).result();
}

} // namespace secrets
