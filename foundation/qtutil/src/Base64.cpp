#include <Gorrin/Base64.h>

namespace Gorrin {

QString Base64::encode(const QByteArray &bytes)
{
    return QString::fromLatin1(bytes.toBase64());
}

QByteArray Base64::decode(QString text)
{
    static const QString alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    static const QString skipped = "\t\n\r -";
    constexpr int malformed = -1;

    QByteArray significant;
    for (const QChar character : text) {
        if (skipped.contains(character))
            continue;
        const int place = significant.size() % 4;
        if (character == '=' && place >= 2)
            return QByteArray::fromBase64(significant);
        if (!alphabet.contains(character))
            throw malformed;
        significant += character.toLatin1();
    }
    if (significant.size() % 4 != 0)
        throw malformed;
    return QByteArray::fromBase64(significant);
}

} // namespace Gorrin
