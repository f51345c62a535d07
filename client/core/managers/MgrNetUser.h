#pragma once

#include "cloudapi/schema/BmsUserApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "globals/ValueTypes.h"
#include "records/SharedValue.h"

#include <QObject>

// Signs in at the organisation service or the store service, and hands the result to the token store, the session
// data, the URL builder of the web pages and the cloud facade. Any thread may call; a sign-in blocks.
class MgrNetUser : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    // The last response that was applied; empty after a failed sign-in.
    iot::api::LoginSmbResp GetLoginSmbResp() const { return m_storeLogin; }
    iot::bms::LoginBmsResp GetLoginBmsResp() const { return m_organisationLogin; }

public slots:
    void slotUserLogin(QString aUserName, QString aPassword);

    // Signs in to the user's first organisation. Without `bPwdFlg`, `aPassword` is an SMS verification code.
    void slotBmsUserLogin(QString aUserName, QString aPassword, bool bPwdFlg);

    // These apply a response whose request ended with the status `nState`. For the first, the facade must already have
    // got the response and the key through UpdateSmbLoginInfo. It returns `nState`.
    QvStatus slotUserLogin(const iot::api::LoginSmbResp &resp, std::string &key, int nState);
    void slotBmsUserLogin(const iot::bms::LoginBmsResp &resp, int nState);

private:
    SharedValue<iot::api::LoginSmbResp> m_storeLogin;
    SharedValue<iot::bms::LoginBmsResp> m_organisationLogin;
};
