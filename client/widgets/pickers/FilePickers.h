#pragma once

#include <QStringList>

class QWidget;

// File dialogs. Unlike those of Qt's static functions, they survive the destruction of their parent, which a sign-out
// may cause. They block only the window of their parent. The results are empty when the user cancels.

// Those that are open. For what can be used meanwhile, and shows something that they would cover.
void cancelFileDialogs();

QString pickFolder(QWidget *parent, const QString &title, const QString &startFolder);
QStringList pickFiles(QWidget *parent, const QString &title, const QString &startFolder, const QString &filter);

// Adds the suffix to a name that has none of the filter's, and asks before that replaces a file. Suggest a whole name:
// a desktop's own dialog asks only about the name that it shows.
QString pickSavePath(QWidget *parent, const QString &title, const QString &suggestion, const QString &filter,
                     const QString &suffix = {});
