#pragma once

#include "records/TextCipher.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/tools/RsaEncryption.h"

#include <Brannock/CurlConnection.h>
#include <Deployment/Deployment.h>
#include <Testbed/Service.h>

#include <gtest/gtest.h>

// A test with a service of its own, which checks the signature and the token of every request.
class WithService : public testing::Test
{
protected:
    WithService() { InitializeCurl(); }
    ~WithService() override { UnInitializeCurl(); }

    // As the sign-in window does it.
    int signIn(const QString &verificationCode = "246810")
    {
        const std::string key = generateRandomKey16().toStdString();
        const std::string securityKey = RsaEncryptByPublicKey(key, deployment::text("organisation.loginPublicKey"));
        const int code =
            BmsNetClient::loginBms(QString::fromStdString(securityKey), phone,
                                   aesCbcEncryptText(phone.toStdString(), key), verificationCode, "", result, message);
        if (code == 0)
            session->m_phone = phone;
        return code;
    }

    testbed::Service service; // before anything that reads the settings
    JxHttpData *session = JxHttpData::Instance();
    QString phone = "13800000001";
    QJsonObject result;
    QString message;
};
