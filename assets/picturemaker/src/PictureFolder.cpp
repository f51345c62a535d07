/*
 * Brings the built images up to date with the table. For each picture a hash of its looks is
 * compared with the one that the last successful run left in "made"; only on a difference is the
 * picture encoded, in single and double size. The two lists are written at the end, and only if
 * nothing failed.
 */
#include "PictureFolder.h"

#include "GifFile.h"
#include "PicturePainter.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QSaveFile>

namespace {

constexpr int gifFrames = 12;
constexpr int gifFrameMilliseconds = 80;

QByteArray encode(const Picture &picture, const PicturePainter &painter, int scale)
{
    const QString format = QFileInfo(picture.path).suffix();
    if (format == "svg")
        return painter.svg(scale);
    if (format == "gif") {
        QVector<QImage> frames;
        // The phase runs from 0 to 11/12 and stops short of 1, since a full turn would show the
        // first frame twice in a row.
        for (int i = 0; i < gifFrames; ++i)
            frames << painter.image(scale, double(i) / gifFrames);
        return encodeGif(frames, gifFrameMilliseconds, picture.motion == "turning", picture.ground);
    }
    QBuffer buffer;
    painter.image(scale).save(&buffer, format.toLatin1().constData(), format == "jpg" ? 92 : -1);
    return buffer.data();
}

} // namespace

QString doubleSizePath(const QString &path)
{
    const int dot = path.lastIndexOf('.');
    return path.left(dot) + "@2x" + path.mid(dot);
}

PictureFolder::PictureFolder(const QString &folder) : m_folder(folder) {}

QStringList PictureFolder::update(const QVector<Picture> &pictures, const SymbolLibrary &symbols)
{
    const QHash<QString, QByteArray> madeBefore = readMade();
    QStringList problems;
    QByteArray made;
    QByteArray list = "<RCC>\n<qresource>\n";
    for (const Picture &picture : pictures) {
        const PicturePainter painter(symbols, picture);
        if (!painter.problem().isEmpty()) {
            problems << painter.problem();
            continue;
        }
        const QString file = picture.path.mid(2);
        // The SVG at phase 0 doesn't tell everything about a GIF: the ground is left out of it,
        // and the motion decides the later frames. Both are added so that a change to them is
        // noticed.
        const QByteArray looks = painter.svg(1) + picture.motion.toUtf8() + picture.ground.name().toUtf8();
        const QByteArray hash = QCryptographicHash::hash(looks, QCryptographicHash::Sha1).toHex();
        const bool isNew = madeBefore.value(file) != hash;
        if (isNew &&
            (!write(file, encode(picture, painter, 1)) || !write(doubleSizePath(file), encode(picture, painter, 2))))
            problems << QString("%1: %2 can't be made").arg(picture.origin, picture.path);
        made += hash + ' ' + file.toUtf8() + '\n';
        list += "<file>" + file.toUtf8() + "</file>\n";
        if (picture.hasDoubleSize())
            list += "<file>" + doubleSizePath(file).toUtf8() + "</file>\n";
    }
    // After a problem the old "made" stays, so the next run compares with the old hashes and tries
    // the changed pictures again.
    if (problems.isEmpty() && (!write("pictures.qrc", list + "</qresource>\n</RCC>\n") || !write("made", made)))
        problems << m_folder + " can't be written";
    return problems;
}

QHash<QString, QByteArray> PictureFolder::readMade() const
{
    QHash<QString, QByteArray> made;
    QFile file(m_folder + "/made");
    const QFileInfo program(QCoreApplication::applicationFilePath());
    if (QFileInfo(file).lastModified() < program.lastModified())
        return made; // made by another version of this tool
    if (file.open(QIODevice::ReadOnly)) {
        const QList<QByteArray> lines = file.readAll().split('\n');
        // A line has the 40 hexadecimal digits of SHA-1, a blank, then the file name from position
        // 41.
        for (const QByteArray &line : lines)
            made.insert(QString::fromUtf8(line.mid(41)), line.left(40));
    }
    return made;
}

// QSaveFile replaces the old file only on commit(), so a failed write leaves it intact. Empty
// content, as from an image that couldn't be encoded, counts as a failure.
bool PictureFolder::write(const QString &file, const QByteArray &content)
{
    const QString path = m_folder + '/' + file;
    QDir().mkpath(QFileInfo(path).path());
    QSaveFile output(path);
    return !content.isEmpty() && output.open(QIODevice::WriteOnly) && output.write(content) == content.size() &&
           output.commit();
}
