#pragma once

#include <QByteArray>
#include <QString>

// Passwords are stored encrypted (AES-256-GCM) with a random key that only this user can read: the file password.key in
// the user's data folder, created on first use.

// The text to store; empty when there can be no key.
QString protectedPassword(const QByteArray &password);

// Empty when the stored text can't be decrypted any more. Earlier versions stored passwords as they are; such a string
// comes back unchanged.
QByteArray readablePassword(const QString &stored);
