#pragma once

#include "video/downloads/AbstractRecordDownController.h"

#include <string>

// A cloud recording of the second device family. Times are in milliseconds since the epoch.
struct JxRecordDownTask
{
    std::string userId;
    std::string computerId;
    std::string deviceId;
    std::string deviceName;
    std::string cloudDid;
    std::string downloadPath;
    std::string taskName;
    qint64 startTime = 0;
    qint64 endTime = 0;
    std::string filePath; // without ".mp4"
};

// Downloads a cloud recording of the second device family. It cannot resume: a stop or a failure deletes the partial
// file. Only one of them may run at a time, since the downloader's callback does not say whom it is for.
class JxMgrRecordDown : public AbstractRecordDownController
{
    Q_OBJECT

public:
    using AbstractRecordDownController::AbstractRecordDownController;
    ~JxMgrRecordDown() override;

    // Announces the task.
    void TaskInit(const JxRecordDownTask &task, int status);

    int TaskStart() override;
    int TaskStop() override;
    int TaskPause() override { return TaskStop(); }
    int TaskResume() override { return TaskStart(); }
    int TaskEnd() override { return TaskStop(); }

private:
    class Job;

    void reportProgress() override;
    void onCompleted() override;

    std::shared_ptr<Job> m_job;
};
