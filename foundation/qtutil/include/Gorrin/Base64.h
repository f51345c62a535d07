#pragma once

#include <Gorrin/Export.h>

#include <QByteArray>
#include <QString>

namespace Gorrin {

class GORRIN_API Base64
{
public:
    static QString encode(const QByteArray &bytes);

    // Skips blanks, line ends and "-", and ends at the first "=". Throws the int -1 when the text is no Base64.
    static QByteArray decode(QString text);
};

} // namespace Gorrin
