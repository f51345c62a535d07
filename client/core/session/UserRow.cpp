#include "core/session/UserRow.h"

#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include <mutex>

void replaceUserRow(const QString &userName, int splitMode, const QByteArray &secret)
{
    StruUserInfo row;
    setText(row.user_name, userName.toUtf8());
    setText(row.pass_word, secret);
    row.auto_login = splitMode;

    static std::mutex mutex; // two workers at once would leave two rows
    const std::lock_guard<std::mutex> lock(mutex);
    Pennock::Instance()->DeleteUserTable();
    Pennock::Instance()->InsertUserInfo(row);
}
