/*
 * Checks that ManagerBase runs queued calls on a thread of its own, and can be stopped from there,
 * stopped twice, or deleted while it runs.
 */
#include "restmgr/ManagerBase.h"

#include <QPointer>
#include <QTest>
#include <QThread>

#include <gtest/gtest.h>

#include <future>

namespace {

class Manager : public ManagerBase
{
    Q_OBJECT

public:
    // Stopping in the base class would be too late: the promises, which a slot may still use, are
    // destroyed before it.
    ~Manager() override { stop(); }

    std::promise<QThread *> thread, end;

public slots:
    void work() { thread.set_value(QThread::currentThread()); }

    void finish()
    {
        stop();
        end.set_value(QThread::currentThread());
    }
};

} // namespace

TEST(ManagerBase, WorksOnItsOwnThreadUntilItIsStopped)
{
    Manager manager;
    manager.start();
    QMetaObject::invokeMethod(&manager, "work", Qt::QueuedConnection);
    QThread *const thread = manager.thread.get_future().get();
    EXPECT_NE(thread, QThread::currentThread());
    QMetaObject::invokeMethod(&manager, "finish", Qt::QueuedConnection);
    EXPECT_EQ(manager.end.get_future().get(), thread) << "it must not wait for itself";
    manager.stop();
    manager.stop();
}

TEST(ManagerBase, CanBeDeletedLaterWhileItRuns)
{
    auto *const manager = new Manager;
    manager->start();
    // The qualified name is needed because the promise called thread hides QObject's method.
    const QPointer<QThread> thread = manager->QObject::thread();
    manager->deleteLater();
    EXPECT_TRUE(QTest::qWaitFor([&] { return thread.isNull(); }, 30000));
}

#include "ManagerBaseTest.moc"
