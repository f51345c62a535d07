#pragma once

namespace tour {

enum class Language {
    English,
    Chinese,
};

const char *nameOf(Language language);

// Makes windows that are opened from now on speak that language, as the client's start does. GUI thread.
void speak(Language language);

} // namespace tour
