#pragma once

#include <QString>

#include <string>

// Opens http and https URLs only: the desktop would also open files and start programs for a page.
void openInBrowser(const QString &address);

// For the log: the query of a page URL carries tokens.
std::string withoutQuery(const QString &url);
