#pragma once

#include <Gorrin/Export.h>

#include <QByteArray>
#include <QString>

namespace Gorrin {

class GORRIN_API Base64
{
public:
    static QString encode(const QByteArray &bytes);

    // Skips spaces, line ends and "-", and stops at the first "=". Throws the int -1 when the input is not Base64.
    static QByteArray decode(QString text);
};

} // namespace Gorrin
