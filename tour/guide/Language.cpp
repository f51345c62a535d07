/*
 * One variable holds the language in which say() answers: expectLanguage() only records it, while
 * speak() also applies it to the program.
 */
#include "guide/Language.h"

#include <widgets/theme/Theme.h>

namespace tour {

static Language spoken = Language::English;

const char *nameOf(Language language)
{
    return language == Language::Chinese ? "Chinese" : "English";
}

void expectLanguage(Language language)
{
    spoken = language;
}

void speak(Language language)
{
    spoken = language;
    applyLanguage(language == Language::Chinese);
}

QString say(const char *english, const char *chinese)
{
    return spoken == Language::Chinese ? chinese : english;
}

} // namespace tour
