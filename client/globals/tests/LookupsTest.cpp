/*
 * Checks how setting modes are found by name and which Wi-Fi passwords are accepted.
 */
#include <globals/SettingModes.h>
#include <globals/WifiPassword.h>

#include <gtest/gtest.h>

TEST(SettingModes, AreKnownByTheirExactName)
{
    for (const char *name : {"Off", "OffByManual"})
        EXPECT_EQ(settingModeNumber(name), 4) << name;
    // 0 is the answer for unknown names; case and a trailing blank count.
    for (const char *name : {"off", "", "Off ", "Standby"})
        EXPECT_EQ(settingModeNumber(name), 0) << name;
}

TEST(WifiPassword, HasEightToSixtyFourCharactersWithoutBlanks)
{
    // Intermediate means that more typing can still complete the password; Invalid means that it
    // can't.
    const struct
    {
        QString password;
        QValidator::State state;
    } cases[] = {
        {"", QValidator::Intermediate},          {"1234567", QValidator::Intermediate},
        {"12345678", QValidator::Acceptable},    {QString(64, 'x'), QValidator::Acceptable},
        {QString(65, 'x'), QValidator::Invalid}, {"1234 5678", QValidator::Invalid},
        {"1234567\t", QValidator::Invalid},
    };
    // Copies each case, because validate takes the text by non-const reference.
    for (auto [password, state] : cases) {
        int cursor = 0;
        EXPECT_EQ(g_wifiPasswordValidator()->validate(password, cursor), state) << password.toStdString();
    }
}
