#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Credentials.h"

#include <PlatformObjectStore/Bucket.h>
#include <Tervain/Logger.h>

#include <QFileInfo>

// Crash reports, which the client uploads to object storage.

namespace {

Bucket ownBucket(const QString &name)
{
    const QString endpoint = QString::fromStdString(deployment::text("storage.endpoint"));
    return {{endpoint.contains("://") ? endpoint : "https://" + endpoint, "us-east-1", GetStorageAccessKeyId(),
             GetStorageSecretKey()},
            name};
}

} // namespace

// Object storage needs only libcurl, which is initialised at start-up.
void JxNetManager::initAws() {}

bool JxNetManager::findBucket(const QString &bucket)
{
    if (!ownBucket(bucket).exists())
        return false;
    Log::info("JxNetManager::findBucket", "Success: Bucket_Find: {}", bucket.toStdString());
    return true;
}

bool JxNetManager::uploadDumpFile(const QString &bucket, const QString &filePath)
{
    const char function[] = "JxNetManager::uploadDumpFile";
    const std::string shownPath = filePath.toStdString();
    if (!QFileInfo::exists(filePath)) {
        Log::info(function, "{} does not exist.", shownPath);
        return false;
    }
    // The object key is the path from the folder named after the user's phone number onwards.
    const int start = filePath.indexOf(QString(JxHttpData::Instance()->m_phone));
    const QString key = "TessalySupport/Dump/" + filePath.mid(qMax(start, 0));
    if (!ownBucket(bucket).upload(key, filePath)) {
        Log::info(function, "Upload dump file failed: file path: {}", shownPath);
        return false;
    }
    Log::info(function, "Upload dump file success: file path: {}, bucketName: {}", shownPath, bucket.toStdString());
    return true;
}
