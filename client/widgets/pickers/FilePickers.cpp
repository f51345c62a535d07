/*
 * Shows file dialogs that block their caller in a nested event loop and hands back the chosen
 * paths. Each pick function creates its dialog on the heap and passes it to run(), which executes
 * and deletes it. cancelFileDialogs() is called from inside such a loop and makes the waiting
 * run() return an empty list.
 */
#include "widgets/pickers/FilePickers.h"

#include "widgets/notices/CommonUi.h"

#include <QApplication>
#include <QFileDialog>
#include <QPointer>
#include <QRegularExpression>

namespace {

QStringList run(const QPointer<QFileDialog> &dialog)
{
    if (dialog->parentWidget())
        dialog->setWindowModality(Qt::WindowModal); // alarms stay usable, which may cover the dialog
    // The dialog may be destroyed with its parent while exec() runs its event loop. The guarded
    // pointer is null then, so it has to be tested after exec() and before selectedFiles().
    // Deleting null below does nothing.
    const bool isAccepted = dialog->exec() == QDialog::Accepted && dialog;
    const QStringList paths = isAccepted ? dialog->selectedFiles() : QStringList();
    delete dialog;
    return paths;
}

// Whether the path ends with the suffix or another one of the filter, as in "Images (*.png *.jpg)".
bool hasSuffix(const QString &path, const QString &suffix, const QString &filter)
{
    // "Images (*.png *.jpg)" splits into "Images", "*.png", "*.jpg" and empty strings. "a.PNG"
    // becomes "*.PNG" and matches; "log.v2" becomes "*.v2" and does not.
    static const QRegularExpression betweenPatterns("[ ()]");
    const QStringList patterns = filter.split(betweenPatterns) << "*." + suffix;
    return patterns.contains("*." + QFileInfo(path).suffix(), Qt::CaseInsensitive);
}

} // namespace

void cancelFileDialogs()
{
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (auto *dialog = qobject_cast<QFileDialog *>(window))
            dialog->reject();
    }
}

QString pickFolder(QWidget *parent, const QString &title, const QString &startFolder)
{
    auto *dialog = new QFileDialog(parent, title, startFolder);
    dialog->setFileMode(QFileDialog::Directory);
    dialog->setOption(QFileDialog::ShowDirsOnly);
    return run(dialog).value(0);
}

QStringList pickFiles(QWidget *parent, const QString &title, const QString &startFolder, const QString &filter)
{
    auto *dialog = new QFileDialog(parent, title, startFolder, filter);
    dialog->setFileMode(QFileDialog::ExistingFiles);
    return run(dialog);
}

QString pickSavePath(QWidget *parent, const QString &title, const QString &suggestion, const QString &filter,
                     const QString &suffix)
{
    QString wanted = suggestion;
    for (;;) {
        auto *dialog = new QFileDialog(parent, title, wanted, filter);
        dialog->setAcceptMode(QFileDialog::AcceptSave);
        const QString path = run(dialog).value(0);
        // A parent destroyed during the dialog also gives an empty path, so this returns before
        // the parent is used again.
        if (path.isEmpty() || suffix.isEmpty() || hasSuffix(path, suffix, filter))
            return path;
        // Not QFileDialog::setDefaultSuffix: it takes any dot for a suffix, and a desktop's own dialog asks only about
        // the name without it.
        wanted = path + '.' + suffix;
        const QString question = QObject::tr("%1 already exists. Do you want to replace it?");
        // "log.v2" with the suffix "csv" has become "log.v2.csv", a name the dialog has not asked
        // about. If the user declines, the loop opens a new dialog that suggests the completed
        // name.
        if (!QFileInfo::exists(wanted) ||
            ShowMessageBox(MessageWarning, title, question.arg(QFileInfo(wanted).fileName()), parent) ==
                MessageConfirmed)
            return wanted;
    }
}
