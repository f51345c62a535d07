#include "core/models/ThumbnailInfo.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/CdsApi.pb.h"
#include "cloudapi/transport/MessageJson.h"
#include "core/models/ModelListView.h"
#include "globals/OutsideImage.h"
#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"

#include <PlatformOs/Threads.h>
#include <Tervain/Logger.h>

namespace {

constexpr int imageWidth = 340;
constexpr int imageHeight = 240;
constexpr int maxAttempts = 3;

} // namespace

ThumbnailInfo::ThumbnailInfo(ModelListView &model, const QVariantMap &job)
    : m_model(model), m_job(job), m_clearCount(model.m_clearCount)
{
}

QVariantMap ThumbnailInfo::imageJob(const QString &eventId, const QString &url)
{
    return {{"type", "getJxThumbnails"}, {"eventId", eventId}, {"picUrl", url}};
}

QVariantMap ThumbnailInfo::larrowJob(const QString &deviceId, const QString &cloudId, const std::string &deviceToken,
                                     const std::string &region, const QStringList &eventIds)
{
    iot::api::EventThumbnailV2Req request;
    iot::api::EventThumbnailV2Data &data = *request.mutable_data();
    data.set_clouddid(qint64(std::strtoull(cloudId.toLatin1(), nullptr, 10))); // unsigned, but sent as signed
    data.set_token(deviceToken);
    for (const QString &eventId : eventIds) {
        iot::api::EventInfoData &event = *data.add_events();
        event.set_eventid(eventId.toLongLong());
        event.set_width(imageWidth);
        event.set_height(imageHeight);
    }
    return {{"type", "getLarrowThumbnails"},
            {"deviceId", deviceId},
            {"region", QString::fromStdString(region)},
            {"thumbnailV2Req", QString::fromStdString(ProtoToJson(request, false))}};
}

void ThumbnailInfo::run()
{
    os::prepareThread("alarm-images");
    // These hold tokens: not for the log.
    const QString request = m_job.take("thumbnailV2Req").toString(), url = m_job.take("picUrl").toString();
    Log::info("ThumbnailInfo::run", "{}", JsonFromVariantMap(m_job, QJsonDocument::Compact).toStdString());

    const QString type = m_job["type"].toString();
    if (type.contains("getLarrowThumbnails"))
        fetchBatch(m_job["region"].toString(), request);
    else if (type.contains("getJxThumbnails"))
        fetchImage(m_job["eventId"].toString(), url);
}

bool ThumbnailInfo::isWanted() const
{
    return !m_model.m_isClosing && m_model.m_clearCount == m_clearCount && m_guard.isWanted();
}

void ThumbnailInfo::fetchBatch(const QString &region, const QString &requestJson)
{
    iot::api::EventThumbnailV2Req request;
    iot::api::EventThumbnailV2Resp reply;
    if (JsonToProto(requestJson.toStdString(), request) != 0)
        return;
    int status = -1;
    for (int attempt = 0; attempt < maxAttempts && status != 0 && isWanted(); ++attempt)
        status = CRestApiInterface::Instance()->EventThumbnailV2(region.toStdString(), request, reply);
    for (const iot::api::SuccessEventsData &image : reply.data().successevents()) {
        if (!isWanted())
            return;
        m_model.PushContext(imageJob(QString::number(image.eventid()), QString::fromStdString(image.fileurl())), false);
    }
}

void ThumbnailInfo::fetchImage(const QString &eventId, const QString &url)
{
    QPixmap image;
    for (int attempt = 0; attempt < maxAttempts && image.isNull() && isWanted(); ++attempt)
        image = JxNetManager::Instance()->getThumbnailRequest(url, false);
    if (!image.isNull() && isWanted())
        emit m_model.signalUpdateItems(eventId, QPixmap::fromImage(outsideImage::scaledForList(image.toImage())));
}
