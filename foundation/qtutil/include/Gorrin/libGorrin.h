#pragma once

#include <Gorrin/Export.h>

#include <QString>

namespace Gorrin {

class GORRIN_API libGorrin
{
public:
    // Ends every process of that program at once, "Kilbury.exe" or "Kilbury"; the caller's own one last.
    static void killProcess(const QString &imageName);

    // Returns after at least `milliseconds`; the thread's events are handled meanwhile.
    static void qWait(int milliseconds, int sleepMilliseconds);

    static QString MD5(QString text);
};

// Shows a folder, or a file selected in its folder, in the desktop's file manager.
GORRIN_API void openFilePath(const QString &path);

} // namespace Gorrin
