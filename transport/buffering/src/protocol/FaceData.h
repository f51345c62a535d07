#pragma once

#include <optional>
#include <string>
#include <string_view>

// The binary form of a face, big-endian: the length of the info, the info as tag-length-value items, then the image
// behind its own tag and a 32-bit length.
namespace KESH {

struct FaceReport
{
    std::string blob;
    std::string properties; // "key:value|key:value"
};

// Nothing when the description is no JSON object. Missing members count as 0.
std::optional<FaceReport> MakeFaceReport(const std::string &json, std::string_view image);

// Where the image starts; -1 when the lengths do not add up.
int GetFaceDataOffset(std::string_view blob);

} // namespace KESH
