#include "core/QvCore.h"
#include "globals/GlobalObj.h"
#include "pages/recordings/downloads/QtTableDelegate.h"
#include "pages/recordings/downloads/QtTableModel.h"
#include "video/adapters/CommandQueue.h"
#include "video/downloads/AbstractRecordDownController.h"
#include "widgets/tests/MessageBoxes.h"
#include "widgets/tests/Toasts.h"

#include <QAbstractItemModelTester>
#include <QDir>
#include <QSignalSpy>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

using Info = RecordDownInfo;

struct FakeController : AbstractRecordDownController
{
    int TaskStart() override { return note("start", startResult); }
    int TaskStop() override { return note("stop"); }
    int TaskPause() override { return note("pause"); }
    int TaskResume() override { return note("resume"); }
    int TaskEnd() override { return note("end"); }

    int note(const char *call, int result = 0)
    {
        calls += call;
        return result;
    }

    std::string calls;
    int startResult = 0;
};

class TaskTable : public testing::Test
{
protected:
    TaskTable() { model.setHorizontalHeader({"name", "state", "buttons"}); }

    // "a4 b1*": names with their statuses. A star checks the task, a J gives it the second family.
    void fill(const QString &tasks)
    {
        model.reset();
        controller.calls.clear();
        QVector<Info> reversed;
        for (const QString &text : tasks.split(' ')) {
            Info task;
            task.taskName = text.left(1);
            task.status = text[1].digitValue();
            task.stopped = task.status == Info::Failed || task.status == Info::Paused;
            task.checked = text.contains('*');
            task.productType = text.contains('J') ? 3 : 0;
            task.token = task.cloudDid = text.contains('?') ? "" : "known";
            task.dirPath = folder.filePath("request");
            task.controller = &controller;
            reversed.prepend(task);
        }
        model.setDatas(reversed);
    }

    std::string rows() const
    {
        QStringList texts;
        for (int row = 0; row < model.rowCount(); ++row)
            texts << model.task(row).taskName + QString::number(model.task(row).status);
        return texts.join(' ').toStdString();
    }

    void toggle(int row) { model.setData(model.index(row, 2), !model.task(row).stopped, QtTableModel::StoppedRole); }

    QTemporaryDir folder;
    FakeController controller;
    QtTableModel model;
    QAbstractItemModelTester tester{&model};
};

TEST_F(TaskTable, KeepsTasksInTheOrderInWhichTheyRun)
{
    const struct
    {
        const char *before;
        std::function<void()> action;
        const char *after, *calls;
    } cases[] = {
        {"a1 b1", [&] { model.startFirstTask(); }, "a4 b1", "start"},
        {"a4 b1", [&] { model.startFirstTask(); }, "a4 b1", ""},
        {"a4 b1 c2", [&] { model.slotPriorDefer(2); }, "a4 c1 b1", ""},
        {"a2 b2", [&] { model.slotPriorDefer(0); }, "a2 b2", ""},
        {"a4 b1 c2 d0", [&] { toggle(0); }, "b1 c2 a2 d0", "pause"},
        {"a8 b1 c0", [&] { toggle(2); }, "a8 c1 b1", ""},
        {"a2? b2", [&] { toggle(0); }, "b2 a0", ""},
        {"a4* b1 c2* d2 e0*", [&] { model.StartAll(); }, "a4 b1 c1 e1 d2", ""},
        {"a4* b1 c0*", [&] { model.StopAll(); }, "b1 a2 c2", "pause"},
        {"a4J* b1J*", [&] { model.StopAll(); }, "a4 b2", ""},
        {"a4 b1", [&] { model.slotError("a"); }, "b1 a0", ""},
        {"a4 b1", [&] { model.slotTranscoding("a", 5); }, "a8 b1", ""},
        {"a1 b1", [&] { controller.startResult = -1, model.startFirstTask(); }, "b1 a0", "start"},
    };
    for (const auto &c : cases) {
        fill(c.before);
        c.action();
        EXPECT_EQ(rows(), c.after) << c.before;
        EXPECT_EQ(controller.calls, c.calls) << c.before;
    }
}

TEST_F(TaskTable, SearchesAllCompletedTasksAndForgetsThemAtSignOut)
{
    fill("a4 b1 c1");
    model.slotCompleted("a", {});
    model.slotCompleted("b", {});
    model.setDataType(QtTableModel::CompletedPage);
    model.Search("x");
    EXPECT_EQ(rows(), "");
    model.slotCompleted("c", {});
    model.Search("b");
    EXPECT_EQ(rows(), "b10");
    model.Search("");
    EXPECT_EQ(model.rowCount(), 3);

    model.Search("a");
    model.reset();
    model.Search("");
    EXPECT_EQ(rows(), "");
}

TEST_F(TaskTable, ATaskUntickedDuringASearchStaysUnticked)
{
    fill("a4 b1");
    model.slotCompleted("a", {});
    model.slotCompleted("b", {});
    model.setDataType(QtTableModel::CompletedPage);
    model.slotItemSelect(0);
    model.Search("a");
    model.slotItemSelect(0);
    for (const char *next : {"b", ""}) {
        model.Search(next);
        for (const Info &task : model.CompleteDataVector())
            EXPECT_EQ(task.checked, task.taskName == "b") << next;
    }
}

TEST_F(TaskTable, DeletesOnlyAfterConfirmationAndOnlyItsOwnFiles)
{
    MessageBoxes boxes;
    const QSignalSpy removedFolders(&model, &QtTableModel::signalDirDel);
    const QDir request(folder.filePath("request"));
    request.mkpath(".");
    for (const char *name : {"a.mp4", "a_1.mp4", "b.mp4"})
        QFile(request.filePath(name)).open(QIODevice::WriteOnly);
    const auto files = [&] {
        AbstractRecordDownController::sharedQueue()->waitUntilIdle();
        QCoreApplication::processEvents();
        return QDir(request.path()).entryList(QDir::Files).join(' ').toStdString();
    };
    fill("a4* b1");

    boxes.answer = "pBtn_Cancel";
    model.CleanAll();
    EXPECT_EQ(rows(), "a4 b1");

    boxes.answer = "pBtn_Confirm";
    model.CleanAll();
    EXPECT_EQ(rows(), "b1");
    EXPECT_EQ(controller.calls, "stop");
    EXPECT_EQ(files(), "b.mp4");
    EXPECT_EQ(removedFolders.size(), 0);

    model.slotItemDel("b", {});
    EXPECT_EQ(files(), "");
    EXPECT_EQ(removedFolders.size(), 1);
}

TEST_F(TaskTable, TellsThatADownloadWasCompletedBeforeItsDeletionWasConfirmed)
{
    MessageBoxes boxes;
    Toasts toasts;
    boxes.beforeAnswer = [this] { model.slotCompleted("a", {}); };
    fill("a4* b1*");
    model.slotItemDel("a", {});
    EXPECT_EQ(rows(), "b1");
    EXPECT_EQ(model.CompleteDataVector().size(), 1);
    EXPECT_EQ(toasts.take().size(), 1);

    fill("a4* b1*");
    model.CleanAll();
    EXPECT_EQ(rows(), "");
    EXPECT_EQ(toasts.take().size(), 1);

    fill("b1*");
    model.CleanAll();
    EXPECT_EQ(toasts.take(), QStringList());
}

TEST_F(TaskTable, OffersOnlyTheButtonsThatWork)
{
    using Delegate = QtTableDelegate;
    fill("a4J b1 c0J");
    const auto actions = [&](int row) {
        std::vector<Delegate::Action> found;
        for (const auto &button : Delegate().buttonsOf(model.index(row, 2), {0, 0, 250, 50}))
            found.push_back(button.action);
        return found;
    };
    EXPECT_EQ(actions(0), std::vector{Delegate::Delete});
    EXPECT_EQ(actions(1), (std::vector{Delegate::Pause, Delegate::Delete, Delegate::DownloadFirst}));
    EXPECT_EQ(actions(2), (std::vector{Delegate::Start, Delegate::Delete, Delegate::DownloadFirst}));
}

TEST(TaskState, ShowsSpeedAndRemainingTime)
{
    GlobalObj::Instance()->InitTables();
    const struct
    {
        int status, percent, speed, elapsedSeconds;
        const char *text;
    } cases[] = {
        {Info::Downloading, 0, 0, 0, "正在准备下载"},
        {Info::Downloading, 37, 2048, 60, "下载速率:  2kb/s    剩余时间 01:42"},
        {Info::Downloading, 50, 1023, 5400, "下载速率:1023b/s    剩余时间 01:30:00"},
        {Info::Downloading, 1, 1048576, 1000, "下载速率:  1M/s    剩余时间 27:30:00"},
        {Info::Downloading, 0, 0, 5400, "No video data received"},
        {Info::Downloading, 50, 0, 5400, "No video data received"},
        {Info::Transcoding, 100, 0, 0, "转码进度: 5%"},
        {Info::Failed, 100, 0, 0, "转码失败"},
    };
    const QDateTime now = QDateTime::currentDateTime();
    for (const auto &c : cases) {
        Info task;
        task.status = c.status;
        task.percent = c.percent;
        task.speed = c.speed;
        task.transcodePercent = 5;
        task.runStartTime = now.addSecs(-c.elapsedSeconds);
        task.dataWait.setRemainingTime(c.elapsedSeconds == 0 ? 60000 : 0);
        EXPECT_EQ(QtTableDelegate::stateText(task, now).toStdString(), c.text);
    }
}

} // namespace
