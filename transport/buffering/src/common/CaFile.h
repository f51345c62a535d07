#pragma once

#include <string>

namespace KESH {

// Collects the CAs that relay connections trust, the system's and the deployment's extra one, in a file that lives in
// memory: cameras must play with a full disk, too.
bool GenerateCafile();

// Only valid in this process. Empty until GenerateCafile has succeeded.
std::string GetCafilePath();

} // namespace KESH
