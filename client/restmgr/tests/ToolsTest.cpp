#include "cloudapi/transport/ReplyStatus.h"
#include "records/JsonValues.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/ComputerId.h"
#include "restmgr/tools/Pictures.h"
#include "restmgr/tools/RequestTexts.h"
#include "restmgr/tools/Times.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QPainter>

#include <gtest/gtest.h>

TEST(JsonValues, ReadsNumbersAndFlagsInTheKindsThatServicesSend)
{
    const struct
    {
        const char *value;
        int asInt;
        qint64 asInt64;
        double asDouble;
        bool asBool;
    } cases[] = {
        {R"(12)", 12, 12, 12, true},
        {R"("12")", 12, 12, 12, false},
        {R"("12a")", 0, 0, 0, false},
        {R"(1.6)", 0, 2, 1.6, false},
        {R"(1700000000123)", 0, 1700000000123, 1700000000123, true},
        {R"("9007199254740993")", 0, 9007199254740993, 9007199254740992, false},
        {R"(true)", 0, 0, 0, true},
        {R"("TRUE")", 0, 0, 0, true},
        {R"("false")", 0, 0, 0, false},
        {R"([1])", 0, 0, 0, false},
        {R"(null)", 0, 0, 0, false},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.value);
        const QJsonObject object = JsonObjectFromString(QString(R"({"x":%1})").arg(c.value));
        ASSERT_EQ(object.size(), 1);
        EXPECT_EQ(GetJsonInt(object, "x"), c.asInt);
        EXPECT_EQ(GetJsonInt64(object, "x"), c.asInt64);
        EXPECT_EQ(GetJsonDouble(object, "x"), c.asDouble);
        EXPECT_EQ(GetJsonBool(object, "x"), c.asBool);
    }
    EXPECT_TRUE(JsonObjectFromString("[1]").isEmpty());
}

TEST(RequestTexts, JoinPairsInTheOrderOfTheirKeys)
{
    EXPECT_EQ(BuildQueryString({{"b", 2}, {"a", "x 柳&y"}}), "a=x 柳&y&b=2");
    EXPECT_EQ(BuildQueryString({}), "");
}

TEST(Times, AreToldInTheWantedUnit)
{
    EXPECT_EQ(NormalizeTimeUnit(2999999999, true), 2999999999000);
    EXPECT_EQ(NormalizeTimeUnit(3000000000, true), 3000000000);
    EXPECT_EQ(NormalizeTimeUnit(2999999999, false), 2999999999);
    EXPECT_EQ(NormalizeTimeUnit(1700000000123, false), 1700000000);
}

TEST(ComputerId, IsKeptInTheHomeFolder)
{
    const QString path = QDir::homePath() + "/.computerId";
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly)); // left empty, as by a full disk
    file.close();
    const QString id = GetComputerId();
    EXPECT_TRUE(QRegularExpression("^[0-9a-f]{32}$").match(id).hasMatch()) << id.toStdString();
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), id.toUtf8());
}

TEST(Background, TellsRefusalsFromTemporaryFailures)
{
    for (const int refusal : {0, 34029, iot::ServiceCode + 1, iot::ServiceCode + 401, iot::ServiceCode + 34102})
        EXPECT_TRUE(isResponse(refusal)) << refusal;
    const int failures[] = {-1,
                            299,
                            499,
                            500,
                            503,
                            iot::NotSent,
                            iot::WithoutStatus,
                            iot::UnreadableReply,
                            iot::ServiceCode + 500,
                            iot::ServiceCode + 503};
    for (const int failure : failures)
        EXPECT_FALSE(isResponse(failure)) << failure;
}

TEST(Pictures, TravelAsText)
{
    QPixmap picture(3, 2);
    picture.fill(Qt::red);
    const QString file = QDir::homePath() + "/red.png";
    ASSERT_TRUE(picture.save(file));
    const QPixmap arrived = PixmapFromBase64(ImageFileToBase64(file));
    EXPECT_EQ(arrived.size(), picture.size());
    EXPECT_EQ(arrived.toImage().pixelColor(2, 1), QColor(Qt::red));
    EXPECT_TRUE(PixmapFromBase64("no picture").isNull());
}

TEST(Pictures, WrapsTextSoThatEachLineFits)
{
    const QFontMetrics metrics{QFont()};
    const QString text = "Kunshan 昆山中心仓 Warehouse 𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷";
    EXPECT_EQ(WrapTextToWidth(metrics, text, metrics.horizontalAdvance(text)), text);
    for (const int width : {0, 1, metrics.horizontalAdvance('W') * 5, metrics.horizontalAdvance(text) - 1}) {
        SCOPED_TRACE(width);
        const QString wrapped = WrapTextToWidth(metrics, text, width);
        EXPECT_EQ(QString(wrapped).remove('\n'), text);
        for (const QString &line : wrapped.split('\n')) {
            EXPECT_TRUE(metrics.horizontalAdvance(line) <= width || line.toUcs4().size() == 1) << line.toStdString();
            EXPECT_FALSE(line.isEmpty() || line.at(0).isLowSurrogate());
        }
    }
}
