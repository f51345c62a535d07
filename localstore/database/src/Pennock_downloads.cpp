#include <Pennock/Pennock.h>

#include "Row.h"

bool Pennock::InsertTaskRecordDown(const StruRecordDown &task)
{
    return change("insert or replace into TaskRecordDown (userId, taskName, brandId, deviceId, deviceName, startTime, "
                  "endTime, dirPath, productType, status, updatetime) "
                  "values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, datetime('now', 'localtime'))",
                  {task.userId, task.taskName, task.brandId, task.deviceId, task.deviceName, task.startTime,
                   task.endTime, task.dirPath, task.productType, task.status});
}

bool Pennock::UpdateTaskRecordDown(const StruRecordDown &task)
{
    return change("update TaskRecordDown set status = ?, updatetime = datetime('now', 'localtime') "
                  "where userId = ? and taskName = ?",
                  {task.status, task.userId, task.taskName});
}

bool Pennock::QueryTaskRecordDown(QString userId, std::vector<StruRecordDown> &tasks)
{
    const auto append = [&](const QSqlQuery &query) {
        StruRecordDown &task = tasks.emplace_back();
        Row(query) >> task.userId >> task.taskName >> task.brandId >> task.deviceId >> task.deviceName >>
            task.startTime >> task.endTime >> task.dirPath >> task.updatetime >> task.productType >> task.status;
    };
    return read("select userId, taskName, brandId, deviceId, deviceName, startTime, endTime, dirPath, updatetime, "
                "productType, status from TaskRecordDown where userId = ? order by updatetime, rowid",
                {userId}, append) == Answer::Rows;
}

bool Pennock::DeleteTaskRecordDown(QString userId, QString taskName)
{
    return change("delete from TaskRecordDown where userId = ? and taskName = ?", {userId, taskName});
}
