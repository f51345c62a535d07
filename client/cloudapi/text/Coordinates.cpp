/*
 * Rejects a pair of coordinate texts when either one is missing or too large.
 */
#include "cloudapi/text/Coordinates.h"

#include <cstdlib>
#include <cstring>

namespace qv {

namespace {

bool isInvalid(const char *text)
{
    // The null test must come first, since the others read the text.
    return !text || !*text || std::strcmp(text, "null") == 0 || IsAtLeast10000(std::atof(text));
}

} // namespace

bool IsInvalidNumberPair(const char *a, const char *b)
{
    return isInvalid(a) || isInvalid(b);
}

bool IsAtLeast10000(double number)
{
    return number >= 10000;
}

} // namespace qv
