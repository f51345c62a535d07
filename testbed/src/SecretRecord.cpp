#include "SecretRecord.h"

#include "Call.h"
#include "Texts.h"

#include <algorithm>
#include <cctype>

namespace testbed {

namespace {

constexpr std::size_t shortestSecret = 6; // a verification code

bool isSecret(const std::string &name)
{
    std::string letters;
    for (const unsigned char character : name) {
        if (std::isalpha(character))
            letters += static_cast<char>(std::tolower(character));
    }
    const auto contains = [&](const char *word) { return letters.find(word) != std::string::npos; };
    const auto endsWith = [&](const std::string &word) {
        return letters.size() >= word.size() && letters.compare(letters.size() - word.size(), word.size(), word) == 0;
    };
    if (letters == "filekey" || letters == "searchkey" || letters == "itemkey" || letters == "datakey" ||
        contains("public"))
        return false;
    return contains("token") || contains("password") || contains("passwd") || contains("pwd") || contains("secret") ||
           contains("credential") || contains("signature") || endsWith("key") || endsWith("sign") || letters == "sig" ||
           letters == "authorization" || letters == "verificationcode" || letters == "verifycode" ||
           letters == "smscode";
}

} // namespace

void SecretRecord::add(const std::string &secret)
{
    if (secret.size() >= shortestSecret && secret.find('\n') == std::string::npos && m_written.insert(secret).second)
        m_file << secret << std::endl;
}

void SecretRecord::addFrom(const Request &request)
{
    for (const auto &[name, value] : request.headers) {
        if (isSecret(name))
            add(value);
    }
    addFromText("?" + request.query);
    try {
        addFrom(fieldsOf(request), {});
    } catch (const Refusal &) {
        // The path's own check says what is wrong with the body.
    }
}

void SecretRecord::addFrom(const std::string &replyBody)
{
    addFromText(replyBody);
}

// A string may hold JSON itself, or a URL whose query has secrets.
void SecretRecord::addFromText(const std::string &text)
{
    if (const auto first = text.find_first_not_of(" \r\n"); first == std::string::npos)
        return;
    else if (text[first] == '{' || text[first] == '[')
        return addFrom(Json::parse(text, nullptr, false), {});
    const std::size_t question = text.find('?');
    if (question == std::string::npos)
        return;
    for (const std::string &pair : split(text.substr(question + 1), '&')) {
        const std::size_t sign = std::min(pair.find('='), pair.size() - 1);
        if (!pair.empty() && isSecret(pair.substr(0, sign)))
            add(decodePercent(pair.substr(sign + 1)));
    }
}

void SecretRecord::addFrom(const Json &value, const std::string &name)
{
    if (value.is_structured()) {
        for (const auto &[key, member] : value.items())
            addFrom(member, value.is_object() ? key : name);
    } else if (value.is_string()) {
        if (isSecret(name))
            add(value);
        else
            addFromText(value);
    }
}

} // namespace testbed
