#pragma once

#include <QObject>

// Single DES in ECB mode, as the statistics service wants the user's phone number. Any thread may call.
// Strings count as Latin-1. The key is cut, or padded with zeros, to 8 bytes. Empty data leaves `out` unchanged.
class DESCipher : public QObject
{
    Q_OBJECT

public:
    // `out` is Base64. Only an incomplete last block is padded. Always returns 1.
    static int encrypt(const QString &data, const QString &key, QString &out);

    // `data` holds the cipher bytes themselves, not Base64. The padding stays in `out`. Always returns 2.
    static int decrypt(const QString &data, const QString &key, QString &out);
};
