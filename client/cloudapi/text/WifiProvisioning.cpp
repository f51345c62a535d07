#include "cloudapi/text/WifiProvisioning.h"

#include <cstdint>
#include <ctime>
#include <random>

namespace qv {

namespace {

// Uniformly distributed from 1 to 80.
std::size_t randomOffset()
{
    constexpr std::uint32_t offsets = 80, usable = 0xFFFFFFFF / offsets * offsets;
    std::mt19937 generator(static_cast<std::uint32_t>(std::time(nullptr)));
    std::uint32_t number = generator();
    while (number >= usable)
        number = generator();
    return number % offsets + 1;
}

const std::string &languageCode(int language)
{
    const auto found = g_languageCodes.find(language);
    return found == g_languageCodes.end() ? g_languageCodes.at(0) : found->second;
}

} // namespace

std::string ScramblePrintable(const std::string &text)
{
    constexpr std::size_t firstPrintable = 33, lastPrintable = 126, printable = 94;

    if (text.empty())
        return {};
    const std::size_t offset = randomOffset();
    std::string scrambled = text;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const std::size_t character = static_cast<unsigned char>(text[i]);
        if (character < firstPrintable || character > lastPrintable)
            continue;
        // Cameras reverse exactly this, including the position that is skipped after a wrap.
        std::size_t shifted = character + text.size() * text.size() + i * offset;
        if (shifted > lastPrintable)
            shifted = (shifted - lastPrintable) % printable + firstPrintable;
        scrambled[i] = static_cast<char>(shifted);
    }
    return scrambled + static_cast<char>(offset + firstPrintable);
}

std::string GenerateWifiQrPayload(const std::string &network, const std::string &password, int language,
                                  bool isOverseas)
{
    return ScramblePrintable("o1\ncdorvik_lan\n\n" + network + "\n" + ScramblePrintable(password) + "\n" +
                             (isOverseas ? "1" : "0") + languageCode(language) + "\n");
}

} // namespace qv
