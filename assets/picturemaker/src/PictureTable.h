#pragma once

#include <QColor>
#include <QHash>
#include <QRect>
#include <QSize>
#include <QStringList>
#include <QVector>

// The description of one image resource.
struct Picture
{
    QString path;   // from ":/" on
    QSize size;     // in pixels at single resolution
    QRect place;    // where in the image the symbol lies
    QString symbol; // a drawing of symbols/, or one of the icon theme
    QColor colour;  // the symbol's colour, with its state applied
    QColor ground;  // painted below the symbol; invalid: the image is transparent
    QString motion; // of an animation: how the symbol moves
    QString origin; // "pictures.txt:12", for messages

    // Qt cuts a nine-part border image of double resolution in the wrong places, so the panel has no "@2x" version.
    bool hasDoubleSize() const { return symbol != "panel"; }
};

// The table of all images; the format is explained at the top of the file.
class PictureTable
{
public:
    // Lines that can't be understood are left out and named in problems().
    explicit PictureTable(const QString &file);

    const QVector<Picture> &pictures() const { return m_pictures; }
    const QHash<QString, QColor> &colours() const { return m_colours; }
    const QStringList &problems() const { return m_problems; }

private:
    void readLine(const QString &line);
    void readColour(const QStringList &columns);
    void readState(const QStringList &columns);
    void readPicture(const QStringList &columns);
    bool readSize(const QString &text, Picture &picture);
    bool readColours(const QString &text, Picture &picture);
    bool applyState(const QString &state, Picture &picture);
    bool fail(const QString &problem);

    QVector<Picture> m_pictures;
    QHash<QString, QColor> m_colours;
    QHash<QString, QString> m_states;  // to the name of a colour, or to an opacity such as "40%"
    QHash<QString, QString> m_origins; // of the paths seen so far
    QStringList m_problems;
    QString m_section;
    QString m_origin;
};
