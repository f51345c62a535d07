#include "widgets/pickers/FilePickers.h"

#include <QFileDialog>
#include <QPointer>

namespace {

QStringList run(const QPointer<QFileDialog> &dialog)
{
    const bool isAccepted = dialog->exec() == QDialog::Accepted && dialog;
    const QStringList paths = isAccepted ? dialog->selectedFiles() : QStringList();
    delete dialog;
    return paths;
}

} // namespace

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
    auto *dialog = new QFileDialog(parent, title, suggestion, filter);
    dialog->setAcceptMode(QFileDialog::AcceptSave);
    dialog->setDefaultSuffix(suffix);
    return run(dialog).value(0);
}
