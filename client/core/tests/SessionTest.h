/*
 * Starts the core against a test service, signs an account in and gives tests the means to run
 * requests and wait for them. The constructor brings up curl, the player SDK and the core in this
 * order before it signs in, and the destructor lets the workers end before it takes the network
 * objects down. Core, data and registries are shared singletons, so what a test leaves in them
 * outlives its fixture object.
 */
#pragma once

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/tests/Printing.h"
#include "player/PlayerModule.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/StoreMgr.h"
#include "records/TextCipher.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/RsaEncryption.h"
#include "streams/QvNetworkManager.h"

#include <Brannock/CurlConnection.h>
#include <Deployment/Deployment.h>
#include <Testbed/Service.h>

#include <QElapsedTimer>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QtConcurrentRun>

#include <gtest/gtest.h>

// The core as the application starts it, with a service of its own and the first account signed in. The command queue
// stands still until a test calls data->Initialize().
class SessionTest : public testing::Test
{
protected:
    using Fault = testbed::Fault;

    explicit SessionTest(int failedDiscoveries = 0)
    {
        InitializeCurl();
        // Added before the SDK starts, because that start makes the discovery requests. The
        // sign-in below goes ahead even if the start fails.
        if (failedDiscoveries > 0)
            service.addFault("service/platform/global/address", {Fault::CutOff, 0, failedDiscoveries});
        EXPECT_EQ(data->InitializePlayerSDK(0, 0), failedDiscoveries == 0);
        core->Initialize();
        signIn(firstUser);
    }

    ~SessionTest() override
    {
        data->UnInitialize();
        // Workers of the global pool may still be using the network objects, so the pool is
        // drained before these are removed.
        QThreadPool::globalInstance()->waitForDone();
        QvNetworkManager::UninitializeObject();
        qv::UninitializePlayerSDK();
        UnInitializeCurl();
    }

    // As the sign-in window and the main window do it.
    static void signIn(const QString &phone)
    {
        // The random key travels under RSA and encrypts the phone number with AES, so both have to
        // come from the same key.
        QvDataCore *const data = QvDataCore::Instance();
        const std::string key = generateRandomKey16().toStdString();
        const std::string securityKey = RsaEncryptByPublicKey(key, deployment::text("organisation.loginPublicKey"));
        QJsonObject result;
        QString message;
        // A failed ASSERT leaves this function alone; the constructor or test that called it goes
        // on.
        ASSERT_EQ(BmsNetClient::loginBms(QString::fromStdString(securityKey), phone,
                                         aesCbcEncryptText(phone.toStdString(), key), "246810", "", result, message),
                  0);
        JxHttpData *const session = JxHttpData::Instance();
        session->m_phone = phone;
        // Passes on the organisation's token, so it has to follow loginBms.
        ASSERT_EQ(JxNetManager::Instance()->loginByThird(phone, session->m_orgToken), 0);
        result["verifyCode"] = "246810";
        data->bmsUserLoginFinish(JsonObjectToString(result, QJsonDocument::Compact).toStdString());
        ASSERT_TRUE(data->IsUserLogin());
    }

    // Runs a request on a worker, as pages do, and returns when its results have been delivered.
    template <typename Request>
    static void onWorker(Request request)
    {
        finish(QtConcurrent::run(request));
    }

    static void finish(const QFuture<void> &work)
    {
        // Waits with the event loop running, so a worker that needs the main thread isn't held up.
        EXPECT_TRUE(waitFor([&] { return work.isFinished(); }));
        // Delivers the results that were queued just before the work ended.
        QCoreApplication::processEvents();
    }

    template <typename Condition>
    static bool waitFor(Condition condition)
    {
        // Returns as soon as the condition holds, and false after 30 seconds.
        return QTest::qWaitFor(condition, 30000);
    }

    // Counts from the start of the service, so the sign-in of the constructor is included.
    int requestCount(const std::string &path) const { return static_cast<int>(service.requests(path).size()); }
    static QSharedPointer<DeviceInfo> device(const QString &id) { return DeviceMgr::Instance()->GetDevice(id); }
    static QSharedPointer<StoreInfo> store(const QString &id) { return StoreMgr::Instance()->GetStore(id); }

    testbed::Service service; // before anything that reads the settings
    QvCore *const core = QvCore::Instance();
    QvDataCore *const data = QvDataCore::Instance();
    const QString firstUser = "13800000001", secondUser = "13800000002";
};
