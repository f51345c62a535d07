/*
 * Walks the project folder once, on construction, and collects each image's resource path found in
 * the text together with its file and line. missingIn() can then compare the names with any set of
 * paths. The files and folders visited are noted on the way, for the caller's dependency list.
 */
#include "NamedPictures.h"

#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QVector>

#include <algorithm>

namespace {

// Goes by the bare name, so such a folder is skipped at any depth.
bool isSearched(const QString &folder)
{
    static const QStringList skipped{"build", "tests", "benchmarks", "symbols"};
    return !skipped.contains(folder);
}

bool fits(const QString &name, const QSet<QString> &paths)
{
    static const QRegularExpression placeHolder("%\\d");
    if (!name.contains(placeHolder))
        return paths.contains(name);
    // A placeholder stands for text without a slash: ":/icons/%1.png" fits ":/icons/home.png" but
    // not ":/icons/a/b.png". The name is escaped first, which puts a backslash before the %, hence
    // the one in the search.
    const QString anyText = QRegularExpression::escape(name).replace(QRegularExpression("\\\\%\\d"), "[^/]*");
    const QRegularExpression pattern('^' + anyText + '$');
    return std::any_of(paths.begin(), paths.end(), [&](const QString &path) { return pattern.match(path).hasMatch(); });
}

} // namespace

NamedPictures::NamedPictures(const QString &projectFolder) : m_projectFolder(projectFolder)
{
    searchFolder(projectFolder);
}

QStringList NamedPictures::missingIn(const QSet<QString> &paths) const
{
    QStringList missing;
    for (const Name &name : m_names) {
        if (!fits(name.path, paths))
            missing << QString("%1: %2 is not in assets/pictures.txt").arg(name.origin, name.path);
    }
    return missing;
}

void NamedPictures::searchFolder(const QString &folder)
{
    // A folder is a source too, because a new file in it changes only the folder.
    m_sources << folder;
    const QDir dir(folder);
    const QStringList files = dir.entryList({"*.cpp", "*.h", "*.ui", "*.qss"}, QDir::Files);
    for (const QString &file : files)
        searchFile(dir.filePath(file));
    // Links are left out, since one could lead back to a parent without end.
    const QStringList folders = dir.entryList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks);
    for (const QString &inner : folders) {
        if (isSearched(inner))
            searchFolder(dir.filePath(inner));
    }
}

void NamedPictures::searchFile(const QString &path)
{
    // A resource path starts with ":/" after a quote, bracket or space; "C:/" and "http://" do not count.
    static const QRegularExpression picture(
        "(?:qrc|[^\\w]|^)(:/[^/\"'()<>\\\\\\n][^\"'()<>\\\\\\n]*\\.(?:png|svg|gif|ico|jpg))\\b");

    m_sources << path;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return;
    const QStringList lines = QString::fromUtf8(file.readAll()).split('\n');
    for (int i = 0; i < lines.size(); ++i) {
        for (auto match = picture.globalMatch(lines[i]); match.hasNext();) {
            const QString name = match.next().captured(1);
            const QString origin = QDir(m_projectFolder).relativeFilePath(path);
            m_names << Name{name, QString("%1:%2").arg(origin).arg(i + 1)};
        }
    }
}
