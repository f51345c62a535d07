#pragma once

#include <QJsonObject>
#include <QVector>

#include <optional>

// The first cameras of a polling task, as the service describes them.
struct PollTaskCameras
{
    // Reads at most `limit` cameras, page by page. Empty if a page fails three times. Blocks; any thread may call.
    static std::optional<PollTaskCameras> fetch(const QString &pollId, int limit);

    QVector<QJsonObject> cameras;
    int total = 0; // in the whole task
};
