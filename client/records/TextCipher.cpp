#include "records/TextCipher.h"

#include "cloudapi/text/Crypto.h"
#include "cloudapi/text/Encoding.h"

#include <Deployment/Deployment.h>

#include <QRandomGenerator>
#include <QUrl>

QString generateRandomKey16()
{
    static const QLatin1String characters("0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz");
    QString key;
    while (key.size() < 16)
        key += characters.at(QRandomGenerator::system()->bounded(characters.size()));
    return key;
}

QString aesCbcEncryptText(const std::string &text, const std::string &key16)
{
    if (text.empty() || key16.empty())
        return {};
    std::string cipher = qv::Aes128CbcEncrypt(text, key16, deployment::text("ciphers.requestIv"));
    if (text.size() % 16 == 0) // the service expects no further block of padding then
        cipher.resize(std::min(cipher.size(), text.size()));
    return QString::fromLatin1(QUrl::toPercentEncoding(QString::fromStdString(qv::Base64Encode(cipher))));
}

QString aesCbcDecryptText(const std::string &cipherText, const std::string &key16)
{
    if (cipherText.empty() || key16.size() < 16)
        return {};
    const QByteArray cipher = QByteArray::fromBase64(QByteArray::fromPercentEncoding(cipherText.c_str()));
    return QString::fromUtf8(
        qv::Aes128CbcDecrypt(cipher.toStdString(), key16, deployment::text("ciphers.requestIv")).c_str());
}
