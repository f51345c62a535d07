#pragma once

#include "globals/ClientVersion.h"

#include <Deployment/Deployment.h>

#include <QString>

// The keys with which the client identifies itself and signs its requests. Never log them.

inline QString GetClientVersion()
{
    return QString::fromLatin1(g_clientVersion);
}

// For the video platform.
inline QString GetAppName()
{
    return QString::fromStdString(deployment::text("videoPlatform.applicationName"));
}
inline QString GetPlatformAppKey()
{
    return QString::fromStdString(deployment::text("videoPlatform.applicationKey"));
}
inline QString GetPlatformAppSecret()
{
    return QString::fromStdString(deployment::text("videoPlatform.applicationSecret"));
}
inline QString GetReportDesKey()
{
    return QString::fromStdString(deployment::text("videoPlatform.reportDesKey"));
}

// For the organisation service.
inline QString GetBmsAccessKey()
{
    return QString::fromStdString(deployment::text("organisation.accessKey"));
}
inline QString GetBmsSignKey()
{
    return QString::fromStdString(deployment::text("organisation.signingKey"));
}

// For object storage.
inline QString GetStorageAccessKeyId()
{
    return QString::fromStdString(deployment::text("storage.accessKeyId"));
}
inline QString GetStorageSecretKey()
{
    return QString::fromStdString(deployment::text("storage.secretKey"));
}
