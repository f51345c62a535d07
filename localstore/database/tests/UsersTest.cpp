#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include "PlainSql.h"

#include <PlatformOs/Folders.h>

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

Pennock &database()
{
    return *Pennock::GetInstance();
}

bool insert(const QByteArray &name, const QByteArray &password)
{
    _StruUserInfo user;
    setText(user.user_name, name);
    setText(user.pass_word, password);
    return database().InsertUserInfo(user);
}

QString passwordOf(const QString &name)
{
    _StruUserInfo user;
    return database().QueryUserInfobyUserName(name, user) ? textOf(user.pass_word) : "(no user)";
}

std::string passwordKeyFile()
{
    return qv::GetAppDataPath() + "/password.key";
}

} // namespace

TEST(Users, TheNewestCounts)
{
    _StruUserInfo user;
    setText(user.user_name, "kept");
    EXPECT_FALSE(database().QueryUserInfo(user));
    EXPECT_EQ(textOf(user.user_name), "kept");

    EXPECT_TRUE(insert("o'hara", "first") && insert("o'hara", "second") && insert("O'Hara", "third"));
    EXPECT_EQ(passwordOf("o'hara"), "second");
    EXPECT_TRUE(database().QueryUserInfo(user));
    EXPECT_EQ(textOf(user.user_name), "O'Hara");
    EXPECT_EQ(user.id, 3);

    EXPECT_TRUE(database().DeleteUserTable() && insert("ann", ""));
    EXPECT_TRUE(database().QueryUserInfo(user));
    EXPECT_EQ(user.id, 4) << "an id is never used again";
}

TEST(Users, KeepTheirRowWhenAnotherSignsIn)
{
    const auto replace = [](const char *name, int layout) {
        _StruUserInfo user;
        setText(user.user_name, name);
        setText(user.pass_word, "secret");
        user.auto_login = layout;
        return database().ReplaceUserInfo(user);
    };
    EXPECT_TRUE(replace("ann", 1) && replace("ben", 2) && replace("ann", 3) && replace("ben", 4));
    _StruUserInfo user;
    EXPECT_TRUE(database().QueryUserInfo(user));
    EXPECT_EQ(textOf(user.user_name), "ben");
    EXPECT_EQ(runPlainSql("select user_name, auto_login from UserInfo"), (std::vector<std::string>{"ann|3", "ben|4"}));
    EXPECT_EQ(passwordOf("ann"), "");
    EXPECT_EQ(passwordOf("ben"), "secret");
}

TEST(Users, TextsThatAreTooLongAreCutBetweenCharacters)
{
    database().CreateUserTable();
    runPlainSql("insert into UserInfo values (1, '" + std::string(106, 'a') +
                "门', '01234567890123456789', '', '', '', 0)");
    _StruUserInfo user;
    EXPECT_TRUE(database().QueryUserInfo(user));
    EXPECT_EQ(textOf(user.user_name), QString(106, 'a'));
    EXPECT_EQ(textOf(user.phone_num), "012345678901234");

    std::memset(user.user_name, 'b', sizeof user.user_name); // no zero at the end
    EXPECT_TRUE(database().InsertUserInfo(user));
    EXPECT_EQ(runPlainSql("select user_name from UserInfo where id = 2")[0], std::string(108, 'b'));
}

TEST(Users, PasswordsComeBackButLieEncrypted)
{
    const QByteArray longest = "pässword '" + QByteArray(96, 'x');
    for (const QByteArray &password :
         {QByteArray("1234"), longest, QByteArray("aes-256-gcm:"), QByteArray("\xff\xfe"), QByteArray()}) {
        _StruUserInfo user;
        EXPECT_TRUE(insert("ann", password) && database().QueryUserInfo(user));
        EXPECT_EQ(QByteArray(user.pass_word), password);
    }
    EXPECT_TRUE(insert("ann", "1234") && insert("ann", "1234"));
    EXPECT_EQ(runPlainSql("select count(distinct pass_word), count(*) from UserInfo")[0], "7|7")
        << "equal ones don't show";
    std::string content;
    ASSERT_TRUE(os::readFile(databaseFile(), content));
    EXPECT_EQ(content.find("ssword"), std::string::npos);
    EXPECT_EQ(fs::status(passwordKeyFile()).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST(Users, PasswordsThatCannotBeDecryptedAreEmpty)
{
    EXPECT_TRUE(insert("changed", "1234") && insert("cut", "1234") && insert("whole", "1234"));
    runPlainSql("update UserInfo set pass_word = substr(pass_word, 1, 30) where user_name = 'cut';"
                "update UserInfo set pass_word = substr(pass_word, 1, 12) || 'AAAA' || substr(pass_word, 17) "
                "where user_name = 'changed'");
    EXPECT_EQ(passwordOf("cut"), "");
    EXPECT_EQ(passwordOf("changed"), "");
    EXPECT_EQ(passwordOf("whole"), "1234");

    fs::remove(passwordKeyFile());
    EXPECT_EQ(passwordOf("whole"), "");
    EXPECT_TRUE(insert("later", "1234"));
    EXPECT_EQ(passwordOf("later"), "1234");

    fs::remove(passwordKeyFile());
    fs::create_directories(passwordKeyFile() + "/in the way");
    EXPECT_FALSE(insert("without a key", "1234"));
    EXPECT_EQ(passwordOf("without a key"), "(no user)");
}

TEST(Users, PasswordsOfAnOlderVersionStayAsTheyWere)
{
    database().CreateUserTable();
    for (const char *password : {"secret", "c2VjcmV0IQ==", ""}) {
        runPlainSql(std::string("insert into UserInfo values (NULL, 'ann', '', '', '', '") + password + "', 0)");
        EXPECT_EQ(passwordOf("ann"), password);
    }
}
