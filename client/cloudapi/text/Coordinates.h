#pragma once

namespace qv {

// Whether two texts are of no use as coordinates: null, empty, "null", or 10000 and more. Other texts count as 0.
bool IsInvalidNumberPair(const char *a, const char *b);

bool IsAtLeast10000(double number);

} // namespace qv
