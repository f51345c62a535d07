// Makes the images of the system from the table in assets/. The build runs it; see cmake/Pictures.cmake.

#include "NamedPictures.h"
#include "PictureFolder.h"

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QTextStream>

#include <algorithm>

namespace {

// `arguments` holds the folder, then the prefixes, with --all-but anywhere among them.
QStringList make(const PictureTable &table, const SymbolLibrary &symbols, QStringList arguments)
{
    const QString folder = arguments.takeFirst();
    const bool allBut = arguments.removeAll("--all-but") > 0;
    QVector<Picture> wanted;
    for (const Picture &picture : table.pictures()) {
        // The slash at the end makes a prefix match whole folder names: "/icons" covers
        // ":/icons/home.png" but not ":/icons2/home.png".
        const bool isNamed = std::any_of(arguments.begin(), arguments.end(), [&](const QString &prefix) {
            return picture.path.startsWith(':' + prefix + '/');
        });
        // Without --all-but the named pictures are wanted, with it the others.
        if (isNamed != allBut)
            wanted << picture;
    }
    if (wanted.isEmpty())
        return {"no picture lies below " + arguments.join(", ")};
    return PictureFolder(folder).update(wanted, symbols);
}

QStringList check(const PictureTable &table, const QString &projectFolder, const QString &stampFile)
{
    // main() reports these problems already, and the pictures left out because of them would only
    // add misleading messages. The stamp stays unwritten.
    if (!table.problems().isEmpty())
        return {};
    QSet<QString> paths;
    for (const Picture &picture : table.pictures())
        paths << picture.path << doubleSizePath(picture.path);
    const NamedPictures named(projectFolder);
    const QStringList missing = named.missingIn(paths);
    if (!missing.isEmpty())
        return missing;

    // Reached only if nothing is missing, so a new stamp stands for a passed check. The second
    // file is a dependency rule: the stamp, a colon, then one source per line.
    QFile stamp(stampFile);
    QFile sources(stampFile + ".d");
    if (!stamp.open(QIODevice::WriteOnly) || !sources.open(QIODevice::WriteOnly))
        return {stampFile + " can't be written"};
    // replaceInStrings() changes the list itself, hence the copy. A bare blank would split a path
    // in two.
    const QStringList escaped = QStringList(named.sources()).replaceInStrings(" ", "\\ ");
    QTextStream(&sources) << stampFile << ": " << escaped.join(" \\\n ") << '\n';
    return {};
}

int showUsage()
{
    QTextStream(stderr)
        << "make-pictures make TABLE FOLDER [--all-but] PREFIX...  makes what lies below the prefixes\n"
           "make-pictures check TABLE PROJECT STAMP                looks for names that the table lacks\n";
    return 2;
}

} // namespace

// Exits with 0 on success, 1 after problems and 2 for wrong usage. Problems of the table don't
// stop "make": the pictures that could be read are still made.
int main(int argc, char **argv)
{
    // Has to exist before PictureFolder asks for the program's path.
    const QCoreApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    const QString command = arguments.value(1);
    if (arguments.size() < 5)
        return showUsage();

    const PictureTable table(arguments[2]);
    const SymbolLibrary symbols(QFileInfo(arguments[2]).path() + "/symbols", table.colours());
    QStringList problems = table.problems();
    if (command == "make")
        problems += make(table, symbols, arguments.mid(3));
    else if (command == "check")
        problems += check(table, arguments[3], arguments[4]);
    else
        return showUsage();

    for (const QString &problem : qAsConst(problems))
        QTextStream(stderr) << "error: " << problem << '\n';
    return problems.isEmpty() ? 0 : 1;
}
