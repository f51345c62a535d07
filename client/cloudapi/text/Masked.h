#pragma once

#include <spdlog/spdlog.h>

#include <string>

namespace qv {

// The text with "***" in place of every secret: the values of JSON members, parameters and headers whose names speak of
// a token, password, secret, signature, verification code, access key, session or cookie.
std::string maskSecrets(const std::string &text);

// For requests and replies in log lines. It costs nothing when the line is not written.
//
//     Log::write(spdlog::level::info, "QvNetworkNew", "iot::ParseResponse", "reply {}", qv::Masked{reply});
struct Masked
{
    const std::string &text;
};

} // namespace qv

template <>
struct fmt::formatter<qv::Masked> : fmt::formatter<std::string>
{
    template <typename Context>
    auto format(const qv::Masked &masked, Context &context) const
    {
        return fmt::formatter<std::string>::format(qv::maskSecrets(masked.text), context);
    }
};
