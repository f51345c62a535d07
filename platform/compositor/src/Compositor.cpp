/*
 * Passes on what Qt's X11 helper says about a compositing manager.
 */
#include <PlatformCompositor/Compositor.h>

#include <QX11Info>

bool compositor::isRunning()
{
    return QX11Info::isCompositingManagerRunning();
}
