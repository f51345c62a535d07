#include "restmgr/DESCipher.h"

#include <openssl/evp.h>

#include <memory>

namespace {

constexpr int blockSize = 8;

enum Direction { Decrypt, Encrypt };

int paddingSize(const QByteArray &bytes)
{
    return (blockSize - bytes.size() % blockSize) % blockSize;
}

// OpenSSL 3 has single DES in its legacy provider only. Triple DES with one key three times is the same cipher.
QByteArray runDes(QByteArray blocks, const QString &key, Direction direction)
{
    const QByteArray keys = key.toLatin1().leftJustified(blockSize, '\0', true).repeated(3);
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  EVP_CIPHER_CTX_free);
    auto *const bytes = reinterpret_cast<unsigned char *>(blocks.data());
    int size = 0;
    const bool isDone = EVP_CipherInit_ex(context.get(), EVP_des_ede3_ecb(), nullptr,
                                          reinterpret_cast<const unsigned char *>(keys.data()), nullptr, direction) &&
                        EVP_CIPHER_CTX_set_padding(context.get(), 0) &&
                        EVP_CipherUpdate(context.get(), bytes, &size, bytes, blocks.size());
    return isDone ? blocks : QByteArray();
}

} // namespace

int DESCipher::encrypt(const QString &data, const QString &key, QString &out)
{
    if (!data.isEmpty()) {
        const QByteArray plain = data.toLatin1();
        const int padding = paddingSize(plain);
        out = QString::fromLatin1(runDes(plain + QByteArray(padding, char(padding)), key, Encrypt).toBase64());
    }
    return 1;
}

int DESCipher::decrypt(const QString &data, const QString &key, QString &out)
{
    if (!data.isEmpty()) {
        const QByteArray cipher = data.toLatin1();
        out = QString::fromLatin1(runDes(cipher + QByteArray(paddingSize(cipher), '\0'), key, Decrypt).constData());
    }
    return 2;
}
