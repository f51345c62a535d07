#pragma once

// A line for developers; it is seen in the trace of the older engine libraries.
[[gnu::format(printf, 1, 2)]] void debugOutput(const char *format, ...);
