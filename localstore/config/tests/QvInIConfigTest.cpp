#include <Brannock/QvInIConfig.h>

#include "ConfigFiles.h"

namespace {

const char fileName[] = "appconfig.ini";

} // namespace

TEST(QvInIConfig, MakesItsFileWhenALanguageIsChosen)
{
    EXPECT_STREQ(qv::GetLanguage(), "chinese");
    qv::SetLanguage("chinese");
    qv::SetLanguage("english");
    EXPECT_STREQ(qv::GetLanguage(), "english");
    EXPECT_EQ(contentOf(configFile(fileName)), "[Config]\nLanguage=english\n");
}

TEST(QvInIConfig, ChangesNothingElseInTheFile)
{
    const struct
    {
        const char *before;
        const char *language;
        const char *after;
    } cases[] = {
        {"; mine\n[config]\nA = 1\n language = english \nB=2\n", "english",
         "; mine\n[config]\nA = 1\nLanguage=new\nB=2\n"},
        {"[Config]\r\nA=1\r\n\r\n[Other]\r\nLanguage=german\r\n", "chinese",
         "[Config]\r\nA=1\r\nLanguage=new\r\n\r\n[Other]\r\nLanguage=german\r\n"},
        {"Language=french\n[Other]\nB=2", "chinese", "Language=french\n[Other]\nB=2\n[Config]\nLanguage=new\n"},
        {"[Config]\nLanguage=abcdefghijklmnopqrstuvwxyz1234\n", "abcdefghijklmnopqrstuvw", "[Config]\nLanguage=new\n"},
        {"[Config]\nLanguage=\n[Config]\nLanguage=english\n", "",
         "[Config]\nLanguage=new\n[Config]\nLanguage=english\n"},
    };
    for (const auto &[before, language, after] : cases) {
        writeConfigFile(fileName, before);
        QvInIConfig config;
        EXPECT_EQ(config.Language(), language) << before;
        config.SetLanguage("new");
        EXPECT_EQ(contentOf(configFile(fileName)), after);
    }
}
