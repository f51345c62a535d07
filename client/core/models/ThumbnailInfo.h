#pragma once

#include "restmgr/RequestGuard.h"

#include <QRunnable>
#include <QStringList>
#include <QVariantMap>

#include <string>

class ModelListView;
struct AlarmEvent;

// One job from the queue of a ModelListView, which runs on a thread of the model's pool. It fetches an image, or the
// addresses of several, which become jobs themselves.
class ThumbnailInfo : public QRunnable
{
public:
    ThumbnailInfo(ModelListView &model, const QVariantMap &job);

    // One image, and the images of Larrow events of one region.
    static QVariantMap imageJob(const QString &eventId, const QString &url);
    static QVariantMap larrowJob(const QString &deviceId, const QString &cloudId, const std::string &deviceToken,
                                 const std::string &region, const QStringList &eventIds);

    void run() override;

private:
    bool isWanted() const;
    void fetchBatch(const QString &region, const QString &requestJson);
    void fetchImage(const QString &eventId, const QString &url);

    ModelListView &m_model; // waits for its jobs before it is destroyed
    QVariantMap m_job;
    const RequestGuard m_guard;
    const int m_clearCount; // the model's, when the job was taken
};
