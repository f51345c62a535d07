#pragma once

#include "PictureTable.h"
#include "SymbolLibrary.h"

// The name of the same picture for screens of double resolution. Qt finds it by itself for icons and style sheets.
QString twinName(const QString &path);

// The folder that the pictures of one product are built in, laid out like their resource paths. Next to each picture
// lies its twin.
class PictureFolder
{
public:
    explicit PictureFolder(const QString &folder);

    // Makes the pictures that have changed since the last time, and pictures.qrc, the list for Qt's resource compiler.
    // Returns what went wrong.
    QStringList update(const QVector<Picture> &pictures, const SymbolLibrary &symbols);

private:
    QHash<QString, QByteArray> readMade() const;
    bool write(const QString &file, const QByteArray &content);

    QString m_folder;
};
