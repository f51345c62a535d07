#include <Tervain/Logger.h>

namespace {

struct Text
{
    fmt::string_view format;
    fmt::format_args values;
};

} // namespace

template <>
struct fmt::formatter<Text> : fmt::formatter<fmt::string_view>
{
    auto format(const Text &text, fmt::format_context &context) const
    {
        return fmt::vformat_to(context.out(), text.format, text.values);
    }
};

void Log::writeLine(spdlog::level::level_enum level, const char *module, const char *function, fmt::string_view text,
                    fmt::format_args values)
{
    if (const std::shared_ptr<spdlog::logger> logger = *GetLogInstance())
        logger->log(level, " {} {} {}", module, function, Text{text, values});
}
