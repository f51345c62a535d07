// The baseline of the start-up benchmark: a Qt program with one label, of the sign-in window's size and at its place.

#include <QApplication>
#include <QLabel>
#include <QScreen>

int main(int argc, char **argv)
{
    const QApplication application(argc, argv);
    QLabel window("Welcome");
    window.resize(800, 485);
    window.move(window.screen()->geometry().center() - window.rect().center());
    window.show();
    return QApplication::exec();
}
