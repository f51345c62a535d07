#pragma once

#include <QString>

// The local user table has a row for everyone who signed in on this machine. The sign-in window offers the name of the
// newest, and each user gets their layout of the video wall back. Any thread may call.

// The database encrypts the secret, and forgets those of other users.
void storeSignIn(const QString &userName, const QByteArray &secret = {});
void storeSplitMode(const QString &userName, int splitMode);
int storedSplitMode(const QString &userName); // 0 when the user has chosen none
