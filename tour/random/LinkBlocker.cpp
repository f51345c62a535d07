/*
 * Makes itself Qt's handler for four URL schemes, whose links then go nowhere.
 */
#include "random/LinkBlocker.h"

#include <QDesktopServices>

namespace tour {

LinkBlocker::LinkBlocker()
{
    for (const char *scheme : {"http", "https", "file", "mailto"})
        QDesktopServices::setUrlHandler(scheme, this, "ignore");
}

} // namespace tour
