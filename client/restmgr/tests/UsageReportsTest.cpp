#include "WithPlatform.h"
#include "core/QvCore.h"
#include "restmgr/DESCipher.h"

#include <QJsonDocument>

namespace {

constexpr char path[] = "event/statistic/addEventWithToken";

class UsageReports : public WithPlatform
{
protected:
    QJsonDocument last() const { return QJsonDocument::fromJson(service.requests(path).back().body.c_str()); }
    QJsonDocument lastExtra() const { return QJsonDocument::fromJson(last()["extra"].toString().toUtf8()); }
};

} // namespace

// The expected values are those of `openssl enc -des-ecb -nopad`.
TEST(DESCipher, PadsOnlyAnIncompleteBlock)
{
    const struct
    {
        const char *data, *key, *cipher;
    } cases[] = {{"13800000001", "q7Lw2sVd", "nhe43itla/8RKtb59QQ0Hg=="},
                 {"13800000001", "q7Lw2sVd and more", "nhe43itla/8RKtb59QQ0Hg=="},
                 {"0123456789abcdef", "abc", "4NqgZi+6K42KKYkOt0NjJg=="},
                 {"", "abc", "unchanged"}};
    for (const auto &example : cases) {
        QString out = "unchanged";
        DESCipher::encrypt(example.data, example.key, out);
        EXPECT_EQ(out.toStdString(), example.cipher);
    }
    const QByteArray bytes = QByteArray::fromBase64(cases[0].cipher);
    QString plain;
    DESCipher::decrypt(QString::fromLatin1(bytes.data(), bytes.size()), cases[0].key, plain);
    EXPECT_EQ(plain, "13800000001\5\5\5\5\5");
}

TEST_F(UsageReports, OfPlaysNameTheDevicesAndHideThePhoneNumber)
{
    manager->reportPlayEvent("pc_live_pcs", 0, "", "");
    EXPECT_EQ(last().object(),
              (QJsonObject{{"eventId", "pc_live_pcs"}, {"eventDuration", 0}, {"userId", "nhe43itla/8RKtb59QQ0Hg=="}}));

    QvCore::Instance()->AddLiveDeviceList(device);
    record->serialNo = QString();
    record->type = DEVICE_FACTORY_JX;
    manager->reportPlayEvent("pc_live_pcs", 5000000000, device, "100");
    EXPECT_EQ(last()["eventDuration"], 5e9);
    EXPECT_EQ(
        lastExtra().object(),
        (QJsonObject{{"macId", device}, {"deviceTypeId", "W3"}, {"id", "100"}, {"macIdList", QJsonArray{device}}}));

    manager->reportPlayEvent("pc_replay_pcs", 0, "", "");
    EXPECT_TRUE(last()["extra"].isUndefined());

    QJsonObject reply;
    EXPECT_EQ(manager->httpRequest(JxNetManager::PostJson, path, last().object().toVariantMap(), {}, &reply, false), 0);
    EXPECT_EQ(reply["code"], 0) << "the service accepts both signatures of a report";
}

TEST_F(UsageReports, OfPlayRecordsCarryTheirDuration)
{
    manager->reportPlayRecordEvent("pc_play", "", "2024-01-01 10:01:30", device);
    EXPECT_EQ(count(path), 0);
    manager->reportPlayRecordEvent("pc_play", "2024-01-01 12:59:00", "2024-01-01 13:00:30", device);
    EXPECT_EQ(last()["eventDuration"], 90000);
    EXPECT_EQ(lastExtra()["managerOrgId"], organisation);
    EXPECT_EQ(lastExtra()["mac"], device);
    EXPECT_EQ(lastExtra()["playEndTime"], "2024-01-01 13:00:30");
}
