/*
 * Finds the SVG file of a symbol and rewrites it as a group that fits into another SVG. Our own
 * drawings are searched first, then the theme's two grids. The file is copied element by element,
 * without style sheets and editor data, while the image's colour is put in. Failures travel in
 * Symbol::problem, so a caller has to look there before it uses the box or the drawing.
 */
#include "SymbolLibrary.h"

#include <QFile>
#include <QRegularExpression>
#include <QStringList>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <array>

namespace {

const char themeFolder[] = "/usr/share/icons/breeze/";

// The theme has its plain symbols on two grids; larger ones are coloured drawings in another style. Prefer the grid
// that fills the side best without uneven stretching.
std::array<int, 2> gridsFor(int side)
{
    // Integer division gives the largest whole multiple that fits: for 24 it is 22 against 16, so
    // 22 comes first; for 48 it is 44 against 48, so 16 does.
    if (side / 22 * 22 >= side / 16 * 16)
        return {22, 16};
    return {16, 22};
}

// Copies an SVG drawing without editor metadata, and applies the colours.
class Colouring
{
public:
    Colouring(const QColor &colour, const QHash<QString, QColor> &colours) : m_colour(colour), m_colours(colours) {}

    // Meant for one call per object, as the result gathers in m_symbol. Only elements and
    // attributes are copied, not text or comments.
    Symbol read(const QByteArray &svg)
    {
        QXmlStreamReader reader(svg);
        // Names have to keep their prefix, as in xlink:href, for the tests below.
        reader.setNamespaceProcessing(false);
        QXmlStreamWriter writer(&m_symbol.drawing);
        while (!reader.atEnd()) {
            reader.readNext();
            // Skipping also consumes the end tag, which would otherwise close one element too
            // many.
            if (reader.isStartElement() && isForEditors(reader.name().toString()))
                reader.skipCurrentElement();
            else if (reader.isStartElement())
                writeStart(reader, writer);
            else if (reader.isEndElement())
                writer.writeEndElement();
        }
        if (reader.hasError())
            m_symbol.problem = reader.errorString();
        else if (m_symbol.box.isEmpty())
            m_symbol.problem = "it has no size";
        return m_symbol;
    }

private:
    static bool isForEditors(const QString &element)
    {
        return element == "style" || element == "metadata" || element == "title" || element.contains(':');
    }

    void writeStart(const QXmlStreamReader &reader, QXmlStreamWriter &writer)
    {
        // The root becomes a group: its size goes into the box instead, and the SVG around it
        // declares the namespaces.
        const bool isRoot = reader.name() == QLatin1String("svg");
        if (isRoot)
            readBox(reader.attributes());
        writer.writeStartElement(isRoot ? "g" : reader.name().toString());
        for (const QXmlStreamAttribute &attribute : reader.attributes()) {
            const QString name = attribute.name().toString();
            static const QStringList ofTheRoot{"width", "height", "viewBox", "version", "id"};
            const bool isForEditors = name == "class" || name.startsWith("xmlns") ||
                                      (name.contains(':') && name != "xlink:href") ||
                                      (isRoot && ofTheRoot.contains(name));
            if (!isForEditors)
                writer.writeAttribute(name, coloured(name, attribute.value().toString()));
        }
        // QColor::name() drops the alpha, so it is applied here, once for the whole group;
        // overlapping shapes then don't show through each other.
        if (isRoot && m_colour.alpha() < 255)
            writer.writeAttribute("opacity", QString::number(m_colour.alphaF(), 'g', 3));
    }

    void readBox(const QXmlStreamAttributes &attributes)
    {
        // Both "0 0 22 22" and "0,0,22,22" are understood. Without a viewBox, a width such as
        // "22px" counts as 0, and read() reports that there is no size.
        const QStringList numbers =
            attributes.value("viewBox").toString().split(QRegularExpression("[ ,]+"), Qt::SkipEmptyParts);
        if (numbers.size() == 4)
            m_symbol.box =
                QRectF(numbers[0].toDouble(), numbers[1].toDouble(), numbers[2].toDouble(), numbers[3].toDouble());
        else
            m_symbol.box = QRectF(0, 0, attributes.value("width").toDouble(), attributes.value("height").toDouble());
    }

    // Some theme symbols have accent colours; these are replaced by the image's colour too.
    QString coloured(const QString &name, QString value)
    {
        static const QStringList colourAttributes{"fill", "stroke", "stop-color"};
        // The look-behind spares references: in url(#3d5266) the # leads to a gradient and is no
        // colour.
        static const QRegularExpression ownColour("currentColor|(?<![\\w(])#[0-9a-fA-F]{6}\\b");

        const bool isColour = colourAttributes.contains(name);
        // Names from the table come first and keep their own colour. A misspelt one gets as far as
        // the last check and is reported.
        if (isColour && m_colours.contains(value))
            return m_colours.value(value).name();
        if (isColour || name == "style")
            value.replace(ownColour, m_colour.name());
        if (isColour && value != "none" && !value.startsWith("url(") && !QColor::isValidColor(value))
            m_symbol.problem = QString("there is no colour \"%1\"").arg(value);
        return value;
    }

    Symbol m_symbol;
    QColor m_colour;
    // Only a reference: the table has to live as long as this object.
    const QHash<QString, QColor> &m_colours;
};

} // namespace

SymbolLibrary::SymbolLibrary(const QString &ownFolder, const QHash<QString, QColor> &colours)
    : m_ownFolder(ownFolder), m_colours(colours)
{
}

Symbol SymbolLibrary::symbol(const QString &name, int side, const QColor &colour) const
{
    const QString found = file(name, side);
    QFile svg(found);
    Symbol symbol;
    if (found.isEmpty() || !svg.open(QIODevice::ReadOnly))
        symbol.problem = "neither our own drawings nor the icon theme have it";
    else
        symbol = Colouring(colour, m_colours).read(svg.readAll());
    return symbol;
}

QString SymbolLibrary::file(const QString &name, int side) const
{
    const QString own = m_ownFolder + '/' + name + ".svg";
    if (QFile::exists(own))
        return own;
    // The grid counts more than the kind: all folders of the better grid are tried before the
    // other grid.
    for (const int grid : gridsFor(side)) {
        for (const char *kind : {"actions", "status", "devices", "places", "preferences", "applets"}) {
            const QString themed = QString("%1%2/%3/%4.svg").arg(themeFolder, kind).arg(grid).arg(name);
            if (QFile::exists(themed))
                return themed;
        }
    }
    return {};
}
