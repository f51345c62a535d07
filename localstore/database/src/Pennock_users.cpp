/*
 * Stores user accounts, with the password encrypted in the table and readable in _StruUserInfo.
 * rowOf encrypts on the way in, readUser decrypts on the way out. Both queries prefer the row with
 * the highest id, which is the one inserted last.
 */
#include <Pennock/Pennock.h>

#include "PasswordProtection.h"
#include "Row.h"

namespace {

void readUser(const QSqlQuery &query, _StruUserInfo &user)
{
    QString password;
    // The order must match the column lists of both queries below.
    Row(query) >> user.id >> user.user_name >> user.phone_num >> user.email >> user.user_id >> password >>
        user.auto_login;
    setText(user.pass_word, readablePassword(password));
}

constexpr char insertUser[] = "insert into UserInfo (user_name, phone_num, email, user_id, pass_word, auto_login) "
                              "values (?, ?, ?, ?, ?, ?)";

// Empty when the password can't be encrypted.
QVariantList rowOf(const _StruUserInfo &user)
{
    // The length stops at the size of the field, so a password that fills it without a closing
    // zero isn't read beyond its end.
    const QString password = protectedPassword({user.pass_word, int(qstrnlen(user.pass_word, sizeof user.pass_word))});
    if (password.isEmpty())
        return {};
    return {textOf(user.user_name), textOf(user.phone_num), textOf(user.email), textOf(user.user_id), password,
            user.auto_login};
}

} // namespace

bool Pennock::InsertUserInfo(_StruUserInfo &user)
{
    const QVariantList row = rowOf(user);
    return !row.isEmpty() && change(insertUser, row);
}

bool Pennock::ReplaceUserInfo(_StruUserInfo &user)
{
    const QVariantList row = rowOf(user), userName = {textOf(user.user_name)}, nothing;
    // An empty row ends this before anything is deleted. Blanking the passwords must come before
    // the insert, or it would wipe the new one too. With ann and ben stored, replacing ann leaves
    // ben without a password and ann as the newest row.
    return !row.isEmpty() && changeAllOrNothing({{"delete from UserInfo where user_name = ?", {userName}},
                                                 {"update UserInfo set pass_word = ''", {nothing}},
                                                 {insertUser, {row}}});
}

bool Pennock::DeleteUserTable()
{
    return change("delete from UserInfo");
}

bool Pennock::QueryUserInfo(_StruUserInfo &user)
{
    return read("select id, user_name, phone_num, email, user_id, pass_word, auto_login from UserInfo "
                "order by id desc limit 1",
                {}, [&](const QSqlQuery &query) { readUser(query, user); }) == Answer::Rows;
}

bool Pennock::QueryUserInfobyUserName(QString userName, _StruUserInfo &user)
{
    return read("select id, user_name, phone_num, email, user_id, pass_word, auto_login from UserInfo "
                "where user_name = ? order by id desc limit 1",
                {userName}, [&](const QSqlQuery &query) { readUser(query, user); }) == Answer::Rows;
}
