#pragma once

#include <Fennick/Export.h>

#include <QObject>

class QWidget;

namespace Fennick {

// Scales pages that are laid out in pixels for a screen of 96 dots per inch to the screen of this machine.
class FENNICK_API QvToolKit : public QObject
{
    Q_OBJECT

public:
    QvToolKit() = default;

    // How many times finer than 96 dots per inch the first screen is; 0 without a screen.
    static double getDpiRate();

    static int dynamicPixelUI(int value);

    // Scales the widget's size, the geometry and style sheets of all widgets in it, and the icons of its buttons.
    // Each call scales again.
    static void resetByHighDpiScaling(QWidget *widget);
};

} // namespace Fennick
