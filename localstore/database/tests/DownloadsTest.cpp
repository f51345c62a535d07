#include <Pennock/Pennock.h>

#include "PlainSql.h"

#include <gtest/gtest.h>

namespace {

Pennock &database()
{
    return *Pennock::GetInstance();
}

StruRecordDown task(const QString &user, const QString &name, int status = 0)
{
    StruRecordDown task; // its other strings are null, as callers leave them
    task.userId = user;
    task.taskName = name;
    task.status = status;
    return task;
}

QStringList tasksOf(const QString &user)
{
    std::vector<StruRecordDown> tasks;
    const bool hasSome = database().QueryTaskRecordDown(user, tasks);
    EXPECT_EQ(hasSome, !tasks.empty());
    QStringList names;
    for (const StruRecordDown &task : tasks)
        names << task.taskName + " " + QString::number(task.status);
    return names;
}

} // namespace

TEST(Downloads, ComeInTheOrderOfTheirLastChange)
{
    for (const char *name : {"Ann's", "门", "c"})
        EXPECT_TRUE(database().InsertTaskRecordDown(task("ann", name)));
    EXPECT_TRUE(database().InsertTaskRecordDown(task("ben", "c")));
    runPlainSql("update TaskRecordDown set updatetime = '2020-01-01 08:00:00'");

    EXPECT_TRUE(database().UpdateTaskRecordDown(task("ann", "Ann's", 10)));
    EXPECT_TRUE(database().UpdateTaskRecordDown(task("ann", "missing", 10)));
    EXPECT_EQ(tasksOf("ann"), (QStringList{"门 0", "c 0", "Ann's 10"}));

    EXPECT_TRUE(database().DeleteTaskRecordDown("ann", "c"));
    EXPECT_EQ(tasksOf("ann"), (QStringList{"门 0", "Ann's 10"}));
    EXPECT_EQ(tasksOf("ben"), QStringList{"c 0"});
    EXPECT_EQ(tasksOf("nobody"), QStringList());
}

TEST(Downloads, AreReplacedWhole)
{
    StruRecordDown whole = task("ann", "task", 1);
    whole.brandId = "branch";
    whole.deviceId = "device";
    whole.deviceName = "Door 门";
    whole.startTime = "20240310080000000";
    whole.endTime = "20240310090000000";
    whole.dirPath = "/home/ann/Ann's films";
    whole.productType = 3;
    EXPECT_TRUE(database().InsertTaskRecordDown(task("ann", "task")) && database().InsertTaskRecordDown(whole));

    std::vector<StruRecordDown> tasks;
    EXPECT_TRUE(database().QueryTaskRecordDown("ann", tasks));
    ASSERT_EQ(tasks.size(), 1u);
    const StruRecordDown &read = tasks[0];
    EXPECT_EQ((QStringList{read.userId, read.taskName, read.brandId, read.deviceId, read.deviceName, read.startTime,
                           read.endTime, read.dirPath}),
              (QStringList{whole.userId, whole.taskName, whole.brandId, whole.deviceId, whole.deviceName,
                           whole.startTime, whole.endTime, whole.dirPath}));
    EXPECT_EQ(read.updatetime.size(), int(strlen("2024-03-10 08:00:00")));
    EXPECT_EQ(read.productType + read.status, 4);
}
