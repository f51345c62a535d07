#pragma once

#include <QStringList>

// The video qualities of the second device family. The index is the client's code for a quality.
inline QStringList videoQualityNames()
{
    return {"sd", "hd", "fhd", "ld"};
}

// -1 for an unknown name.
inline int videoQualityCode(const QString &name)
{
    return videoQualityNames().indexOf(name);
}
