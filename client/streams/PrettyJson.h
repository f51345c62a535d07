#pragma once

#include <cereal/archives/json.hpp>
#include <cereal/types/string.hpp>

#include <sstream>

// A JSON object as devices and the stream buffer receive it: indented by four spaces, members in the given order.
//
//     toPrettyJson(cereal::make_nvp("sdkCode", 0), cereal::make_nvp("sdkData", text));
template <typename... Members>
std::string toPrettyJson(Members &&...members)
{
    std::ostringstream stream;
    {
        cereal::JSONOutputArchive archive(stream); // closes the object when it is destroyed
        archive(std::forward<Members>(members)...);
    }
    return stream.str();
}
