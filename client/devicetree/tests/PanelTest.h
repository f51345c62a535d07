#pragma once

#include "core/tests/SessionTest.h"

#include <core/models/ModelStore.h>
#include <devicetree/HomeTabWidget.h>
#include <devicetree/organisation/StoreDelegateBase.h>
#include <globals/GlobalObj.h>
#include <video/VideoManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/CommandQueue.h>
#include <widgets/tests/MessageBoxes.h>
#include <widgets/tests/Toasts.h>

#include <QAbstractEventDispatcher>
#include <QHelpEvent>
#include <QToolTip>

#define ASSERT_EVENTUALLY(...) ASSERT_TRUE(waitFor([&] { return bool(__VA_ARGS__); })) << #__VA_ARGS__

// The panel on its own, signed in, with the root branch loaded.
class PanelTest : public SessionTest
{
protected:
    PanelTest()
    {
        GlobalObj::Instance()->InitTables();
        VideoManager::Instance()->initAdapters();
        BmsNetClient::fetchAllAvailablePrivs();
        panel = std::make_unique<HomeTabWidget>();
        panel->resize(298, 800);
        panel->show();
        tree = find<StoreDelegateBase>("treeView_SelectOrg");
        emit data->signalLoginFinish();
        settle();
    }

    ~PanelTest() override
    {
        settle();
        panel.reset();
        VideoManager::Instance()->shutDown();
        CommandQueue::joinClosed(std::chrono::minutes(1)); // late responses outlast the wait of shutDown
        releaseSharedObjects();
    }

    // Returns when no request is running and none follows from a response.
    static void settle()
    {
        const auto isIdle = [] { return QThreadPool::globalInstance()->waitForDone(0); };
        do {
            EXPECT_TRUE(waitFor(isIdle));
            QCoreApplication::processEvents();
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // they would stay pending
        } while (!isIdle() || QAbstractEventDispatcher::instance()->hasPendingEvents());
    }

    template <class Widget = QAbstractButton>
    Widget *find(const char *name, const QWidget *within = nullptr) const
    {
        return (within ? within : panel.get())->findChild<Widget *>(name);
    }

    static QModelIndex branchRow(const StoreDelegateBase *view, const QString &id)
    {
        store_node *node = nullptr;
        return view->GetModel()->GetModeIndexByStoreId(node, id, NODE_BRANCH);
    }

    static QModelIndex cameraRow(const StoreDelegateBase *view, const QString &id)
    {
        store_node *node = nullptr;
        return view->GetModel()->GetModeIndexByDeviceId(node, id);
    }

    static void click(QAbstractItemView *view, const QModelIndex &row, Qt::MouseButton button = Qt::LeftButton,
                      int x = 100)
    {
        ASSERT_TRUE(row.isValid());
        QTest::mouseClick(view->viewport(), button, {}, {x, view->visualRect(row).center().y()});
    }

    static QString toolTipOf(QAbstractItemView *view, const QModelIndex &row)
    {
        return toolTipAt(view, view->visualRect(row).center());
    }

    // Once the branch that it names has been loaded.
    static QString toolTipAt(QAbstractItemView *view, QPoint point)
    {
        QCursor::setPos(view->viewport()->mapToGlobal(point));
        QHelpEvent event(QEvent::ToolTip, point, QCursor::pos());
        // A late change of the focus hides it.
        EXPECT_TRUE(waitFor([&] {
            QApplication::sendEvent(view->viewport(), &event);
            settle();
            return !QToolTip::text().isEmpty();
        }));
        return QToolTip::text();
    }

    static void open(StoreDelegateBase *view, const QStringList &branchIds)
    {
        for (const QString &id : branchIds) {
            click(view, branchRow(view, id));
            settle();
        }
    }

    // The object names of the buttons that a menu shows, without their prefix.
    QStringList entriesOf(const char *menu) const
    {
        settle();
        QStringList names;
        for (const auto *button : find<QWidget>(menu)->findChildren<QAbstractButton *>()) {
            if (button->isVisible())
                names << button->objectName().mid(5);
        }
        return names;
    }

    // Waits for what the menu has asked the service.
    void choose(const char *menu, const char *entry) const
    {
        settle();
        find(entry, find<QWidget>(menu))->click();
    }

    // Runs `action`, and presses that button of the question that it asks. Returns the question.
    static QString answering(const char *button, const std::function<void()> &action)
    {
        MessageBoxes boxes;
        boxes.answer = button;
        action();
        EXPECT_EQ(boxes.texts.size(), 1);
        return boxes.texts.value(0);
    }

    // Takes the usage events that wait in the data core's queue.
    QStringList takeEvents() const
    {
        QStringList ids;
        for (QVariantMap record; data->PopContext(record);) {
            if (record["type"] == "recordEvent")
                ids << record["eventId"].toString();
        }
        return ids;
    }

    Toasts toasts;
    std::unique_ptr<HomeTabWidget> panel;
    StoreDelegateBase *tree = nullptr;
};
