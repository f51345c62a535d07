/*
 * Reads the table in one pass from top to bottom. A heading in square brackets sets the section,
 * which decides whether the lines below it define colours, states or pictures. Names are looked up
 * at once, so a colour must stand above the states and pictures that use it, and a state above its
 * pictures. A line that is rejected adds a problem with its place, and reading goes on.
 */
#include "PictureTable.h"

#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

PictureTable::PictureTable(const QString &file)
{
    QFile input(file);
    if (!input.open(QIODevice::ReadOnly)) {
        m_problems << QString("%1: %2").arg(file, input.errorString());
        return;
    }
    const QStringList lines = QString::fromUtf8(input.readAll()).split('\n');
    for (int i = 0; i < lines.size(); ++i) {
        m_origin = QString("%1:%2").arg(QFileInfo(file).fileName()).arg(i + 1);
        readLine(lines[i].trimmed());
    }
}

void PictureTable::readLine(const QString &line)
{
    // Single blanks belong to a column, so that "16 in 24x24" stays in one piece.
    static const QRegularExpression columnGap(" {2,}");

    if (line.isEmpty() || line.startsWith('#'))
        return;
    if (line.startsWith('[') && line.endsWith(']')) {
        m_section = line.mid(1, line.size() - 2);
        return;
    }
    const QStringList columns = line.split(columnGap);
    if (m_section == "colours")
        readColour(columns);
    else if (m_section == "states")
        readState(columns);
    else
        readPicture(columns);
}

void PictureTable::readColour(const QStringList &columns)
{
    const QColor colour(columns.value(1));
    if (colour.isValid())
        m_colours.insert(columns[0], colour);
    else
        fail(QString("\"%1\" is no colour such as #3D5266").arg(columns.value(1)));
}

void PictureTable::readState(const QStringList &columns)
{
    const QString effect = columns.value(1);
    if (effect.endsWith('%') || m_colours.contains(effect))
        m_states.insert(columns[0], effect);
    else
        fail(QString("\"%1\" is neither a colour from above nor an opacity such as 40%").arg(effect));
}

// The section is the folder: below [:/icons], home.png becomes ":/icons/home.png". Size, colours
// and state are checked in that order up to the first failure; the state comes last because it
// changes the colour.
void PictureTable::readPicture(const QStringList &columns)
{
    Picture picture;
    picture.path = m_section + '/' + columns[0];
    picture.symbol = columns.value(2);
    picture.origin = m_origin;

    // The path is noted even if this line is rejected below, so a second line with the same path
    // is still reported.
    const QString earlier = m_origins.value(picture.path);
    m_origins.insert(picture.path, m_origin);
    if (!earlier.isEmpty())
        fail(QString("%1 stands in %2 already").arg(picture.path, earlier));
    else if (columns.size() < 4 || columns.size() > 5)
        fail(QString("%1 needs 4 or 5 columns with two blanks between them, not %2")
                 .arg(picture.path)
                 .arg(columns.size()));
    else if (readSize(columns[1], picture) && readColours(columns[3], picture) && applyState(columns.value(4), picture))
        m_pictures << picture;
}

// "24x24", "16 in 24x24" for a smaller symbol in the centre, or "16 at 4,2 in 24x24".
bool PictureTable::readSize(const QString &text, Picture &picture)
{
    static const QRegularExpression format("^(?:(\\d+)(?: at (\\d+),(\\d+))? in )?(\\d+)x(\\d+)$");

    // Without a match the captured texts are empty and count as 0, so the check for an empty size
    // catches this too.
    const QRegularExpressionMatch match = format.match(text);
    picture.size = QSize(match.captured(4).toInt(), match.captured(5).toInt());
    picture.place = QRect(QPoint(0, 0), picture.size);
    // "16 in 24x24" starts at (24 - 16) / 2 = 4 both ways. Without a side, or with 0, the symbol
    // gets the whole picture.
    if (const int side = match.captured(1).toInt()) {
        picture.place = QRect(0, 0, side, side);
        if (match.captured(2).isEmpty())
            picture.place.moveTopLeft({(picture.size.width() - side) / 2, (picture.size.height() - side) / 2});
        else
            picture.place.moveTopLeft({match.captured(2).toInt(), match.captured(3).toInt()});
    }
    if (picture.size.isEmpty())
        return fail(QString("%1: \"%2\" is no size such as 24x24 or \"16 in 24x24\"").arg(picture.path, text));
    // This catches offsets as well: "16 at 10,0 in 24x24" would end at 26.
    if (!QRect(QPoint(0, 0), picture.size).contains(picture.place))
        return fail(QString("%1: in \"%2\" the symbol is larger than the picture").arg(picture.path, text));
    return true;
}

// "ink", or "ink on white" for an image that isn't transparent.
bool PictureTable::readColours(const QString &text, Picture &picture)
{
    const QStringList names = text.split(" on ");
    for (const QString &name : names) {
        if (!m_colours.contains(name))
            return fail(QString("%1: there is no colour \"%2\"").arg(picture.path, name));
    }
    picture.colour = m_colours.value(names[0]);
    if (names.size() > 1)
        picture.ground = m_colours.value(names[1]);
    return true;
}

bool PictureTable::applyState(const QString &state, Picture &picture)
{
    // For a GIF the fifth column names the motion and can't be left out; the table's states don't
    // apply.
    if (picture.path.endsWith(".gif")) {
        picture.motion = state;
        return state == "turning" || state == "leaving" ||
               fail(QString("%1: an animation is turning or leaving, not \"%2\"").arg(picture.path, state));
    }
    // An unknown state and no state both give an empty effect, but only the first is an error.
    // "40%" sets the alpha to 0.4; a colour name replaces the colour.
    const QString effect = m_states.value(state);
    if (effect.endsWith('%'))
        picture.colour.setAlphaF(effect.chopped(1).toDouble() / 100);
    else if (!effect.isEmpty())
        picture.colour = m_colours.value(effect);
    else if (!state.isEmpty())
        return fail(QString("%1: there is no state \"%2\"").arg(picture.path, state));
    return true;
}

// Returns false so that a check can report and fail in one statement.
bool PictureTable::fail(const QString &problem)
{
    m_problems << m_origin + ": " + problem;
    return false;
}
