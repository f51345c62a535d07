#pragma once

#include <QApplication>
#include <QDialog>
#include <QFileDialog>
#include <QLineEdit>
#include <QStringList>
#include <QTimer>

#include <functional>

// Chooses files in file dialogs as they open, as an operator would.
class FileDialogs
{
public:
    FileDialogs()
    {
        m_timer.callOnTimeout([this] { closeCurrent(); });
        m_timer.start(5);
    }

    QStringList files;                  // none cancels the dialog
    std::function<void()> beforeAnswer; // runs while one is open
    QStringList proposedNames;

private:
    void closeCurrent()
    {
        auto *const dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
        if (!dialog)
            return;
        auto *const name = dialog->findChild<QLineEdit *>("fileNameEdit");
        proposedNames << name->text();
        if (beforeAnswer)
            beforeAnswer();
        if (files.isEmpty())
            return dialog->reject();
        name->setText(files.size() == 1 ? files[0] : '"' + files.join("\" \"") + '"');
        static_cast<QDialog *>(dialog)->accept();
    }

    QTimer m_timer;
};
