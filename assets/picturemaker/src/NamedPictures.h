#pragma once

#include <QSet>
#include <QStringList>

// Finds the images that code, forms and style sheets of the project name.
class NamedPictures
{
public:
    explicit NamedPictures(const QString &projectFolder);

    // Returns a message for each name that matches none of `paths`. A placeholder such as %1 matches anything.
    QStringList missingIn(const QSet<QString> &paths) const;

    // The dependencies of the result: the files that were read and their folders.
    const QStringList &sources() const { return m_sources; }

private:
    void searchFolder(const QString &folder);
    void searchFile(const QString &file);

    struct Name
    {
        QString path;
        QString origin;
    };
    QVector<Name> m_names;
    QStringList m_sources;
    QString m_projectFolder;
};
