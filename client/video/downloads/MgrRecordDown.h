#pragma once

#include "player/ZdrMp4Download.h"
#include "video/downloads/AbstractRecordDownController.h"

// Downloads a cloud recording of the own device family. It goes on where it was stopped.
class MgrRecordDown : public AbstractRecordDownController
{
    Q_OBJECT

public:
    using AbstractRecordDownController::AbstractRecordDownController;
    ~MgrRecordDown() override;

    // Announces the task. A completed one, or one with a non-zero `flag`, gets no downloader.
    void TaskInit(const TaskInfo &task, int status, int flag);

    int TaskStart() override;
    int TaskStop() override;
    int TaskPause() override { return TaskStop(); }
    int TaskResume() override { return TaskStart(); }
    int TaskEnd() override;

    static std::vector<TaskInfo> GetUnfinishedTasks(const std::string &folder)
    {
        return ZdrMp4Download::GetUnfinishedTasks(folder);
    }

private:
    struct Job;

    void reportProgress() override;
    void onCompleted() override;

    std::shared_ptr<Job> m_job;
};
