#pragma once

#include <QSet>
#include <QStringList>

// Finds the pictures that code, forms and style sheets of the project name.
class NamedPictures
{
public:
    explicit NamedPictures(const QString &projectFolder);

    // A message for each name that none of `paths` fits. A place holder such as %1 fits any text.
    QStringList missingIn(const QSet<QString> &paths) const;

    // Everything whose change can change the answer: the files that were read and their folders.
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
