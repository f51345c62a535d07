#pragma once

#include <QString>

QString GetDesktopPath();

// For downloaded images; created when it is missing.
QString GetImageCacheDir();
