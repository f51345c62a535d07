/*
 * Shows a list of the stops that need no client and opens the activated one in the language chosen
 * beside it.
 */
#include "guide/ByHand.h"

#include "guide/Language.h"
#include "guide/Stop.h"

#include <QApplication>
#include <QComboBox>
#include <QListWidget>
#include <QVBoxLayout>

namespace tour {

int letPeopleTry()
{
    // Declared before its children: the layout makes the box and the list belong to it, and it
    // would delete these stack objects if they outlived it.
    QWidget chooser;
    chooser.setWindowTitle("Dorvik: windows to try");
    chooser.resize(360, 480);

    QComboBox language;
    for (const Language known : {Language::English, Language::Chinese})
        language.addItem(nameOf(known), int(known));
    QListWidget windows;
    for (const Stop *stop : Stop::all())
        if (!stop->needsClient())
            windows.addItem(stop->name);
    windows.sortItems();

    QVBoxLayout layout(&chooser);
    layout.addWidget(&language);
    layout.addWidget(&windows);

    QObject::connect(&windows, &QListWidget::itemActivated, [&](const QListWidgetItem *item) {
        for (const Stop *stop : Stop::all()) {
            if (item->text() != stop->name)
                continue;
            // Comes before open(), so that the window is built in the chosen language.
            speak(Language(language.currentData().toInt()));
            QWidget *window = stop->open();
            // Nothing here keeps the window, so it deletes itself.
            window->setAttribute(Qt::WA_DeleteOnClose);
            window->show();
        }
    });
    chooser.show();
    return QApplication::exec();
}

} // namespace tour
