#pragma once

#include <QString>

// Opens http and https URLs only: the desktop would also open files and start programs for a page.
void openInBrowser(const QString &address);
