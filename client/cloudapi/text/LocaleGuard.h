#pragma once

#include <locale.h>

namespace qv {

// Gives the thread its present locale back at its end, whatever uselocale() set meanwhile.
class LocaleGuard
{
public:
    LocaleGuard() : m_locale(uselocale(nullptr)) {}
    ~LocaleGuard() { uselocale(m_locale); }
    LocaleGuard(const LocaleGuard &) = delete;
    LocaleGuard &operator=(const LocaleGuard &) = delete;

private:
    const locale_t m_locale;
};

} // namespace qv
