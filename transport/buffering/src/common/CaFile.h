#pragma once

#include <string>

namespace KESH {

// Writes the CAs that relay connections trust, the system's and the deployment's extra one, to "cert" in `folder`.
bool GenerateCafile(const std::string &folder);

// Empty until GenerateCafile has succeeded.
std::string GetCafilePath();

} // namespace KESH
