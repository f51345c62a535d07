/*
 * Registers itself with Qt for four URL schemes, whose links then open nothing.
 */
#include "random/Links.h"

#include <QDesktopServices>

namespace tour {

Links::Links()
{
    for (const char *scheme : {"http", "https", "file", "mailto"})
        QDesktopServices::setUrlHandler(scheme, this, "ignore");
}

} // namespace tour
