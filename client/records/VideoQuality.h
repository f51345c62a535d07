#pragma once

#include <QStringList>

// The client's code for a video quality of the second device family: "sd" 0, "hd" 1, "fhd" 2, "ld" 3; else -1.
inline int videoQualityCode(const QString &name)
{
    return QStringList{"sd", "hd", "fhd", "ld"}.indexOf(name);
}
