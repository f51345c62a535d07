#pragma once

#include "app/login/WgtLogin.h"
#include "app/mainwindow/Orvane.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "globals/GlobalObj.h"
#include "player/PlayerModule.h"
#include "video/VideoManager.h"
#include "video/adapters/CommandQueue.h"

#include <Brannock/CurlConnection.h>
#include <Testbed/Service.h>

#include <QAbstractButton>
#include <QLineEdit>
#include <QTest>
#include <QThreadPool>

#include <gtest/gtest.h>

// The client as the application starts it, with a service of its own and the sign-in window shown.
class ApplicationTest : public testing::Test
{
protected:
    ApplicationTest()
    {
        InitializeCurl();
        QvDataCore::Instance()->InitializePlayerSDK(0, 0);
        VideoManager::Instance()->initAdapters();
        GlobalObj::Instance()->InitTables();
        window = std::make_unique<WgtLogin>();
        window->show();
    }

    ~ApplicationTest() override
    {
        VideoManager::Instance()->shutDown();
        window.reset();
        QvDataCore::Instance()->UnInitialize();
        QThreadPool::globalInstance()->waitForDone();
        CommandQueue::joinClosed(std::chrono::seconds(10)); // also those of windows with clips
        qv::UninitializePlayerSDK();
        releaseSharedObjects();
    }

    void enter(const char *field, const char *text) { window->findChild<QLineEdit *>(field)->setText(text); }
    void click(const char *button) { window->findChild<QAbstractButton *>(button)->click(); }

    void signIn(const char *phone = "13800000001")
    {
        enter("lineEdit_Tel", phone);
        enter("lineEdit_VerCode", "246810");
        click("pBtn_Agree");
        click("m_pBtnLogin");
    }

    testbed::Service service;
    std::unique_ptr<WgtLogin> window;
};

// One run of the client, for tests in which it runs several times or ends its process.
class ClientRun : public ApplicationTest
{
public:
    using ApplicationTest::service;
    using ApplicationTest::signIn;

private:
    void TestBody() override {}
};
