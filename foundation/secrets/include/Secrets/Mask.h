#pragma once

#include <Secrets/Export.h>

#include <string>
#include <string_view>

namespace secrets {

// Returns `line` with "***" in place of every secret: the user part of a URL, and the value of each JSON member,
// parameter or header whose name suggests a token, password, key, signature, verification code, session or cookie.
// Every logger calls it once for each line, so the code that logs does not have to.
SECRETS_API std::string mask(std::string_view line);

} // namespace secrets
