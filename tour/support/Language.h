#pragma once

#include <QString>

namespace tour {

enum class Language {
    English,
    Chinese,
};

const char *nameOf(Language language);

// The one that the texts of the client are expected in.
Language language();

// Sets the language of windows opened from now on, as the client's start-up does. GUI thread only.
void setLanguage(Language language);

// Only chooses what say() returns: the whole client loads its translations itself.
void expectLanguage(Language language);

// The text of a test case's own window in the current language. Texts of the client itself are translated by tr.
QString say(const char *english, const char *chinese);

} // namespace tour
