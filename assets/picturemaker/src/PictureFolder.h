#pragma once

#include "PictureTable.h"
#include "SymbolLibrary.h"

// The file name of the double-resolution variant. Qt finds it automatically for icons and style sheets.
QString doubleSizePath(const QString &path);

// The folder in which the images of one product are built, laid out like their resource paths. Each image has its
// double-resolution variant beside it.
class PictureFolder
{
public:
    explicit PictureFolder(const QString &folder);

    // Rebuilds the images that have changed, and pictures.qrc for Qt's resource compiler. Returns the errors.
    QStringList update(const QVector<Picture> &pictures, const SymbolLibrary &symbols);

private:
    QHash<QString, QByteArray> readMade() const;
    bool write(const QString &file, const QByteArray &content);

    QString m_folder;
};
