#pragma once

#include "restmgr/RequestGuard.h"

#include <QRunnable>
#include <QStringList>
#include <QVariantMap>

#include <string>

class ModelListView;
struct AlarmEvent;

// Takes one job from the queue of a ModelListView and fetches its images, on a thread of the model's pool.
class ThumbnailInfo : public QRunnable
{
public:
    explicit ThumbnailInfo(ModelListView &model) : m_model(model) {}

    // The image of one Jx alarm, and the images of Larrow events of one region.
    static QVariantMap jxJob(const AlarmEvent &alarm);
    static QVariantMap larrowJob(const QString &deviceId, const QString &cloudId, const std::string &deviceToken,
                                 const std::string &region, const QStringList &eventIds);

    void run() override;

private:
    bool isWanted() const;
    void fetchBatch(const QString &region, const QString &requestJson);
    void fetchImage(const QString &eventId, const QString &url);

    ModelListView &m_model; // waits for its jobs before it is destroyed
    const RequestGuard m_guard;
    int m_clearCount = 0; // the model's, when the job was taken
};
