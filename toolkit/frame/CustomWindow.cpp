#include <Fennick/CustomWindow.h>

#include <QIcon>

namespace Fennick {

CustomWindow::CustomWindow(QWidget *parent) : ShadowWindow<QWidget>(true, 15, parent)
{
    setWindowTitle(parent ? parent->windowTitle() : "Custom Window");
    setWindowIcon(parent ? parent->windowIcon() : QIcon(":/images/logo.jpg"));
    resize(800, 600);
}

CustomWindow::~CustomWindow() = default;

} // namespace Fennick
