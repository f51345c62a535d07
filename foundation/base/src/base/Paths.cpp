#include <Tervain/Paths.h>

#include <PlatformOs/Folders.h>

#include <algorithm>
#include <codecvt>
#include <filesystem>

namespace Base {

namespace {

using Utf8 = std::codecvt_utf8<wchar_t>;

// The codec accepts lone surrogates, which would produce invalid UTF-8.
void endBeforeSurrogate(std::wstring &text)
{
    const auto isSurrogate = [](wchar_t character) { return character >= 0xD800 && character <= 0xDFFF; };
    text.erase(std::find_if(text.begin(), text.end(), isSurrogate), text.end());
}

// In GB2312 a character from 0x80 on has two bytes. A first one at the very end of a string stands alone.
std::string characterAt(const std::string &text, std::size_t position)
{
    const bool isPair = static_cast<unsigned char>(text[position]) >= 0x80;
    return text.substr(position, isPair ? 2 : 1);
}

// The full-width form of a printable ASCII character is this byte and the character plus 0x80.
constexpr char fullWidthLead = '\xA3';
constexpr char fullWidthSpace[] = "\xA1\xA1";

} // namespace

std::string GetTargetAppName()
{
    return std::filesystem::path(os::programFile()).stem();
}

std::string GetTargetSuffixName()
{
    return std::filesystem::path(os::programFile()).filename();
}

std::string GetTargetAppPath()
{
    return os::programFolder();
}

bool CreateFileFloder(std::string path)
{
    std::error_code unreadable;
    if (std::filesystem::exists(path, unreadable))
        return true;
    const std::size_t lastSeparator = path.rfind('/');
    return lastSeparator == std::string::npos || os::makeFolder(path.substr(0, lastSeparator + 1));
}

bool CreatePathFile(std::string)
{
    return true;
}

// Our own data folder is a sub-folder of the user's.
std::string GetLocalAppDataPath()
{
    return std::filesystem::path(os::userDataFolder()).parent_path();
}

std::string GetLocalAppDataPath(std::string name)
{
    const std::string folder = GetLocalAppDataPath() + "/" + name + "/";
    os::makeFolder(folder, 0700);
    return folder;
}

// Both conversions end before the first character that the other form cannot hold.
std::wstring ConvertStringToWString(std::string text)
{
    std::wstring wide(text.size(), L'\0');
    std::mbstate_t state{};
    const char *textEnd = nullptr;
    wchar_t *wideEnd = nullptr;
    Utf8().in(state, text.data(), text.data() + text.size(), textEnd, wide.data(), wide.data() + wide.size(), wideEnd);
    wide.resize(wideEnd - wide.data());
    endBeforeSurrogate(wide);
    return wide;
}

std::string ConvertWStringToString(std::wstring text)
{
    endBeforeSurrogate(text);
    constexpr std::size_t longestCharacter = 4;
    std::string narrow(text.size() * longestCharacter, '\0');
    std::mbstate_t state{};
    const wchar_t *textEnd = nullptr;
    char *narrowEnd = nullptr;
    Utf8().out(state, text.data(), text.data() + text.size(), textEnd, narrow.data(), narrow.data() + narrow.size(),
               narrowEnd);
    narrow.resize(narrowEnd - narrow.data());
    return narrow;
}

void ConverttoDBS(std::string &source, std::string &target)
{
    if (source.empty())
        return;
    std::string halfWidth;
    for (std::size_t position = 0; position < source.size();) {
        const std::string character = characterAt(source, position);
        if (character.size() == 2 && character[0] == fullWidthLead)
            halfWidth += static_cast<char>(character[1] - 0x80);
        else if (character != fullWidthSpace)
            halfWidth += character;
        position += character.size();
    }
    target = halfWidth;
}

void ConverttoQBS(std::string &source, std::string &target)
{
    std::string fullWidth;
    for (std::size_t position = 0; position < source.size();) {
        const std::string character = characterAt(source, position);
        const auto first = static_cast<unsigned char>(character[0]);
        if (first == ' ')
            fullWidth += fullWidthSpace;
        else if (first > ' ' && first < 0x80)
            fullWidth.append({fullWidthLead, static_cast<char>(first + 0x80)});
        else
            fullWidth += character;
        position += character.size();
    }
    target = fullWidth;
}

} // namespace Base
