#include "guide/Language.h"

#include <QCoreApplication>
#include <QTranslator>

#include <array>

namespace tour {

static Language spoken = Language::English;

const char *nameOf(Language language)
{
    return language == Language::Chinese ? "Chinese" : "English";
}

void speak(Language language)
{
    spoken = language;
    static std::array<QTranslator, 4> translators;
    const QString suffix = language == Language::Chinese ? "zh" : "en";
    const std::array<QString, 4> files{"dorvik_" + suffix, "qvuicommon_" + suffix, "qvdatacore_" + suffix,
                                       "widgets_zh"};
    for (std::size_t i = 0; i < files.size(); ++i) {
        translators[i].load(":/Orvane/Assets/transtrator/" + files[i] + ".qm");
        QCoreApplication::installTranslator(&translators[i]);
    }
}

QString say(const char *english, const char *chinese)
{
    return spoken == Language::Chinese ? chinese : english;
}

} // namespace tour
