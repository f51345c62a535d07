#pragma once

#include <QByteArray>
#include <QString>

// Passwords lie in the database enciphered (AES-256-GCM) with a random key that only this user's programs can read:
// the file password.key in the user's data folder, made when it is first needed.

// The text to store; empty when there can be no key.
QString protectedPassword(const QByteArray &password);

// Empty when the stored text can't be deciphered any more. Earlier versions stored passwords as they are; such a text
// comes back unchanged.
QByteArray readablePassword(const QString &stored);
