#include "Caption.h"

namespace Fennick {

void Caption::handleClick(const QObject *button, QWidget *topLevelWidget)
{
    if (button == minimizeButton)
        topLevelWidget->showMinimized();
    else if (button == maximizeButton)
        toggleMaximized();
    else if (button == closeButton)
        topLevelWidget->close();
}

void Caption::fitMargins()
{
    if (!window || !shadowContainer)
        return;
    const QMargins margins = shadowContainer->contentsMargins();
    if ((isMaximized() || window->isFullScreen()) && margins != maximizedMargins) {
        savedMargins = margins;
        shadowContainer->setContentsMargins(maximizedMargins);
    } else if (window->windowState() == Qt::WindowNoState && margins == maximizedMargins && savedMargins) {
        shadowContainer->setContentsMargins(*savedMargins);
    }
}

void Caption::toggleMaximized()
{
    if (!canResize || !window)
        return;
    if (window->isMaximized()) {
        // A program may have maximised the window itself, which leaves the margins unchanged.
        if (shadowContainer && savedMargins)
            shadowContainer->setContentsMargins(*savedMargins);
        window->showNormal();
        return;
    }
    oldSize = window->size();
    if (shadowContainer && shadowContainer->contentsMargins() != maximizedMargins) { // else it is in full screen
        savedMargins = shadowContainer->contentsMargins();
        shadowContainer->setContentsMargins(maximizedMargins);
    }
    window->showMaximized();
}

} // namespace Fennick
