#pragma once

#include <QString>

// Makes this the only row of the local user table, from which the next start takes the user name and the split-screen
// mode. The database encrypts the secret.
void replaceUserRow(const QString &userName, int splitMode, const QByteArray &secret = {});
