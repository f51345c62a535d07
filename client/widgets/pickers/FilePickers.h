#pragma once

#include <QStringList>

class QWidget;

// File dialogs. Unlike those of Qt's static functions, they survive the destruction of their parent, which a sign-out
// may cause. The results are empty when the user cancels.

QString pickFolder(QWidget *parent, const QString &title, const QString &startFolder);
QStringList pickFiles(QWidget *parent, const QString &title, const QString &startFolder, const QString &filter);

// The dialog adds the suffix itself, so that it asks before replacing the file that is really written.
QString pickSavePath(QWidget *parent, const QString &title, const QString &suggestion, const QString &filter,
                     const QString &suffix = {});
