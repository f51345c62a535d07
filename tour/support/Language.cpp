/*
 * Remembers the language in which say() answers; setLanguage() also applies it to the client's
 * windows.
 */
#include "support/Language.h"

#include <widgets/theme/Theme.h>

namespace tour {

// Has no lock, so it must not change while another thread calls say().
static Language current = Language::English;

const char *nameOf(Language language)
{
    return language == Language::Chinese ? "Chinese" : "English";
}

Language language()
{
    return current;
}

void expectLanguage(Language language)
{
    current = language;
}

void setLanguage(Language language)
{
    current = language;
    applyLanguage(language == Language::Chinese);
}

QString say(const char *english, const char *chinese)
{
    return current == Language::Chinese ? chinese : english;
}

} // namespace tour
