#include "restmgr/tools/Folders.h"

#include <Pennock/Folders.h>

#include <QDir>
#include <QStandardPaths>

QString GetDesktopPath()
{
    return QStandardPaths::writableLocation(QStandardPaths::DesktopLocation);
}

QString GetImageCacheDir()
{
    const QString folder = QString::fromStdString(qv::GetAppDataPath()) + "/ImageCaches";
    QDir().mkpath(folder);
    return folder;
}
