#pragma once

namespace qv {

// Whether two strings are unusable as coordinates: null, empty, "null", or 10000 and more. Non-numeric strings count as
// 0.
bool IsInvalidNumberPair(const char *a, const char *b);

bool IsAtLeast10000(double number);

} // namespace qv
