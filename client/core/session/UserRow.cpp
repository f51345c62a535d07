#include "core/session/UserRow.h"

#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include <mutex>

namespace {

template <typename Change>
void changeRow(const QString &userName, Change change)
{
    static std::mutex mutex; // two workers at once would lose one of the changes
    const std::lock_guard<std::mutex> lock(mutex);
    StruUserInfo row;
    setText(row.user_name, userName.toUtf8());
    Pennock::Instance()->QueryUserInfobyUserName(textOf(row.user_name), row);
    change(row);
    Pennock::Instance()->ReplaceUserInfo(row);
}

} // namespace

void storeSignIn(const QString &userName, const QByteArray &secret)
{
    changeRow(userName, [&](StruUserInfo &row) { setText(row.pass_word, secret); });
}

void storeSplitMode(const QString &userName, int splitMode)
{
    changeRow(userName, [&](StruUserInfo &row) { row.auto_login = splitMode; });
}

int storedSplitMode(const QString &userName)
{
    StruUserInfo row;
    Pennock::Instance()->QueryUserInfobyUserName(userName, row);
    return row.auto_login;
}
