#include "PasswordProtection.h"

#include <PlatformOs/Folders.h>

#include <QFile>
#include <QLockFile>

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

namespace {

// The prefix of the Base64 form of nonce, cipher text and tag. Base64 has no colon, so an old plain password that looks
// like Base64 is not mistaken for an encrypted one.
const char protectedMark[] = "aes-256-gcm:";
constexpr int keySize = 32;
constexpr int nonceSize = 12;
constexpr int tagSize = 16;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)>;

unsigned char *bytes(QByteArray &array)
{
    return reinterpret_cast<unsigned char *>(array.data());
}

const unsigned char *bytes(const QByteArray &array)
{
    return reinterpret_cast<const unsigned char *>(array.constData());
}

std::string keyFile()
{
    return os::userDataFolder() + "/password.key";
}

// Empty when there is none.
QByteArray existingKey()
{
    std::string key;
    os::readFile(keyFile(), key);
    return key.size() == keySize ? QByteArray::fromStdString(key) : QByteArray();
}

// Empty when no key can be saved.
QByteArray existingOrNewKey()
{
    QByteArray key = existingKey();
    if (!key.isEmpty())
        return key;
    const std::string file = keyFile();
    QLockFile lock(QString::fromStdString(file + ".lock")); // concurrent processes wait for the first one's key
    lock.lock();
    key = existingKey();
    if (!key.isEmpty())
        return key;
    key.resize(keySize);
    const bool isKept = RAND_bytes(bytes(key), keySize) == 1 && os::replaceFile(file, key.toStdString(), 0600);
    return isKept ? key : QByteArray();
}

QByteArray encrypt(const QByteArray &text, const QByteArray &key)
{
    QByteArray nonce(nonceSize, 0), encrypted(text.size(), 0), tag(tagSize, 0);
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    const bool isDone = RAND_bytes(bytes(nonce), nonceSize) == 1 &&
                        EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, bytes(key), bytes(nonce)) == 1 &&
                        EVP_EncryptUpdate(cipher.get(), bytes(encrypted), &length, bytes(text), text.size()) == 1 &&
                        EVP_EncryptFinal_ex(cipher.get(), bytes(encrypted) + length, &length) == 1 &&
                        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, tagSize, tag.data()) == 1;
    return isDone ? nonce + encrypted + tag : QByteArray();
}

// Empty also when somebody changed the bytes or they belong to another key.
QByteArray decrypt(const QByteArray &all, const QByteArray &key)
{
    if (key.isEmpty() || all.size() < nonceSize + tagSize)
        return {};
    const QByteArray nonce = all.left(nonceSize), encrypted = all.mid(nonceSize, all.size() - nonceSize - tagSize);
    QByteArray tag = all.right(tagSize), text(encrypted.size(), 0);
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    const bool isDone =
        EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, bytes(key), bytes(nonce)) == 1 &&
        EVP_DecryptUpdate(cipher.get(), bytes(text), &length, bytes(encrypted), encrypted.size()) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()) == 1 &&
        EVP_DecryptFinal_ex(cipher.get(), bytes(text) + length, &length) == 1;
    return isDone ? text : QByteArray();
}

} // namespace

QString protectedPassword(const QByteArray &password)
{
    const QByteArray key = existingOrNewKey();
    const QByteArray encrypted = key.isEmpty() ? QByteArray() : encrypt(password, key);
    return encrypted.isEmpty() ? QString() : QString::fromLatin1(protectedMark + encrypted.toBase64());
}

QByteArray readablePassword(const QString &stored)
{
    if (!stored.startsWith(protectedMark))
        return stored.toUtf8();
    return decrypt(QByteArray::fromBase64(stored.mid(int(qstrlen(protectedMark))).toLatin1()), existingKey());
}
