#pragma once

#include <locale.h>

namespace qv {

// Restores the thread's locale on destruction, whatever uselocale() set meanwhile.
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
