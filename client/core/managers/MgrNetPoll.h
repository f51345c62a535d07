#pragma once

#include <QObject>

class QJsonObject;

// The requests for polling tasks. Any thread may call; a call blocks until its requests have ended. The results go out
// through the signals of QvDataCore. The functions return 0, or -1 when a request has failed.
class MgrNetPoll : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    // Resets the polling models once the list has arrived. `pObj` names the model that asks and is only passed on.
    int GetPollTaskList(void *pObj);

    // Announces the remaining tasks in any case. Returns 0 when the service has deleted this one.
    int DelPollTask(const QString &taskId);

    // Loads the task's cameras into the device registry, up to the device display limit, and queues a refresh of their
    // online states. A task of which only a part can be loaded stays as it was.
    int GetPollSettingInfoAsync(QString taskId);

    // Copies the members that a camera of a task has into its registry record. Returns the device id.
    static QString storeCamera(const QJsonObject &camera);
};
