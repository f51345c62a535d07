#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QStringList>
#include <QVector>

#include <optional>

// The first cameras of a polling task, as the service describes them.
struct PollTaskCameras
{
    // Reads at most `limit` cameras. Empty if a page fails three times. Blocks; any thread may call.
    static std::optional<PollTaskCameras> fetch(const QString &pollId, int limit);

    // What a save sends: the cameras in the order in which they are shown.
    static QJsonArray toJson(const QStringList &deviceIds);

    QVector<QJsonObject> cameras;
};

// The record of the task with this name in the service's list; empty when there is none.
QJsonObject pollTaskOfName(const QJsonObject &list, const QString &name);

// Shows the tasks as the service has them, once it responds.
void reloadPollTasks();
