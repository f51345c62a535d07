/*
 * Shows a list of the test cases that do without the whole client, and opens the window of the one
 * that is activated, in the chosen language. It needs an existing QApplication and runs its event
 * loop.
 */
#include "support/WindowList.h"

#include "support/Language.h"
#include "support/TestCase.h"

#include <QApplication>
#include <QComboBox>
#include <QListWidget>
#include <QVBoxLayout>

namespace tour {

int showWindowList()
{
    QWidget chooser;
    chooser.setWindowTitle("Dorvik: windows to try");
    chooser.resize(360, 480);

    QComboBox language;
    for (const Language known : {Language::English, Language::Chinese})
        language.addItem(nameOf(known), int(known));
    QListWidget windows;
    for (const TestCase *testCase : TestCase::all())
        if (!testCase->needsClient())
            windows.addItem(testCase->name);
    windows.sortItems();

    QVBoxLayout layout(&chooser);
    // Both become children of the chooser here. As they are declared after it, they are destroyed
    // first, and it does not delete them.
    layout.addWidget(&language);
    layout.addWidget(&windows);

    QObject::connect(&windows, &QListWidget::itemActivated, [&](const QListWidgetItem *item) {
        for (const TestCase *testCase : TestCase::all()) {
            if (item->text() != testCase->name)
                continue;
            setLanguage(Language(language.currentData().toInt()));
            QWidget *window = testCase->open();
            // Nobody keeps the pointer, so the window has to delete itself.
            window->setAttribute(Qt::WA_DeleteOnClose);
            window->show();
        }
    });
    chooser.show();
    return QApplication::exec();
}

} // namespace tour
