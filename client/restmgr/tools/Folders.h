#pragma once

#include <QString>

QString GetDesktopPath();

// For downloaded pictures; created when it is missing.
QString GetImageCacheDir();
