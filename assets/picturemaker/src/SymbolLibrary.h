#pragma once

#include <QByteArray>
#include <QColor>
#include <QHash>
#include <QRectF>
#include <QString>

// One symbol in the colours of one image.
struct Symbol
{
    QRectF box;         // the area that it draws in
    QByteArray drawing; // an SVG group
    QString problem;    // why the symbol is missing; otherwise empty
};

// Finds symbols by name, first among our own drawings, then in the icon theme, and colours them: "currentColor" is the
// image's colour, and our own drawings may name colours of the table too, as in fill="accent".
class SymbolLibrary
{
public:
    SymbolLibrary(const QString &ownFolder, const QHash<QString, QColor> &colours);

    // `side` is the size available: the theme draws small symbols with fewer details.
    Symbol symbol(const QString &name, int side, const QColor &colour) const;

private:
    QString file(const QString &name, int side) const;

    QString m_ownFolder;
    QHash<QString, QColor> m_colours;
};
