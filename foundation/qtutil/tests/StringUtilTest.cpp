#include <Gorrin/StringUtil.h>

#include <gtest/gtest.h>

#include <QDateTime>
#include <QDir>
#include <QImage>

#include <ctime>

using Gorrin::StringUtil;

namespace {

QJsonObject withValue(const QJsonValue &value)
{
    return {{"key", value}};
}

} // namespace

TEST(StringUtil, ReadsNumbersAndFlagsWhateverTypeTheSenderChose)
{
    struct Case
    {
        QJsonValue value;
        int asInt;
        qint64 asLong;
        double asDouble;
        bool asBool;
    };
    const Case cases[] = {
        {12, 12, 12, 12, true},
        {0, 0, 0, 0, false},
        {2.6, 0, 3, 2.6, false},
        {"12", 12, 12, 12, false},
        {"12x", 0, 0, 0, false},
        {"2.6", 0, 3, 2.6, false},
        {"9876543210987", 0, 9876543210987, 9876543210987, false},
        {"1", 1, 1, 1, false},
        {"true", 0, 0, 0, true},
        {"TRUE", 0, 0, 0, true},
        {"false", 0, 0, 0, false},
        {true, 0, 0, 0, true},
        {QJsonValue::Null, 0, 0, 0, false},
        {QJsonValue::Undefined, 0, 0, 0, false},
        {QJsonArray{1}, 0, 0, 0, false},
    };
    for (const Case &expected : cases) {
        const QJsonObject object = withValue(expected.value);
        SCOPED_TRACE(QJsonDocument(object).toJson().toStdString());
        EXPECT_EQ(StringUtil::getInt(object, "key"), expected.asInt);
        EXPECT_EQ(StringUtil::getLongData(object, "key"), expected.asLong);
        EXPECT_DOUBLE_EQ(StringUtil::getDouble(object, "key"), expected.asDouble);
        EXPECT_EQ(StringUtil::getBool(object, "key"), expected.asBool);
    }
}

TEST(StringUtil, ReadsOnlyObjectsFromJsonTexts)
{
    EXPECT_EQ(StringUtil::ConvertQStringToJson(R"({"name":"Tür €"})").value("name").toString(), "Tür €");
    EXPECT_EQ(StringUtil::ConvertQStringToJson(QString("{\"a\":1}") + QChar(0) + "rest").value("a").toInt(), 1);
    EXPECT_TRUE(StringUtil::ConvertQStringToJson("[1]").isEmpty());
    EXPECT_TRUE(StringUtil::ConvertQStringToJson("{\"a\":").isEmpty());
}

TEST(StringUtil, KnowsTheCharactersThatFileNamesMustNotHold)
{
    QString text = R"(a:b/c*d\e?(f)|<g>"h)";
    EXPECT_TRUE(StringUtil::isStringHasSpecialCharacters(text));
    StringUtil::stringRemoveSpecialCharacters(text);
    EXPECT_EQ(text, "abcdefgh");
    EXPECT_FALSE(StringUtil::isStringHasSpecialCharacters(R"(a/b\c)"));
}

TEST(StringUtil, CutsATextToBytesBetweenCharacters)
{
    const QString text = QString::fromUtf8("a停车👨‍👩‍👧x");
    const std::pair<int, const char *> cuts[] = {
        {100, "a停车👨‍👩‍👧x"}, {25, "a停车👨‍👩‍👧"}, {24, "a停车"}, {6, "a停"}, {0, ""}};
    for (const auto &[limit, expected] : cuts)
        EXPECT_EQ(StringUtil::cutToBytes(text, limit), expected) << limit;
}

TEST(StringUtil, BreaksTextsIntoLinesThatFitAndLosesNothing)
{
    const QFontMetrics metrics{QFont()};
    const QString text = QString::fromUtf8("Kamera am Eingang 停车场入口 😀😀 Nord");
    for (const int width : {-1, 0, 1, 10, 40, 90, 10000}) {
        const QString broken = StringUtil::spliteText(metrics, text, width);
        EXPECT_EQ(QString(broken).remove('\n'), text) << "width " << width;
        EXPECT_FALSE(broken.endsWith('\n')) << "width " << width;
        for (const QString &line : broken.split('\n')) {
            EXPECT_FALSE(line.at(0).isLowSurrogate()) << "width " << width;
            const bool isOneCharacter = line.toUcs4().size() == 1;
            EXPECT_TRUE(isOneCharacter || metrics.horizontalAdvance(line) <= width) << line.toStdString();
        }
    }
}

TEST(StringUtil, CarriesAnImageThroughText)
{
    QImage image(3, 2, QImage::Format_ARGB32);
    image.fill(Qt::red);
    image.setPixelColor(2, 1, QColor(1, 2, 3));
    const QString file = QDir::homePath() + "/picture.png";
    ASSERT_TRUE(image.save(file));

    const QByteArray text = StringUtil::imageToBase64(file);
    EXPECT_EQ(StringUtil::base64ToImage(text).toImage().convertToFormat(QImage::Format_ARGB32), image);
    EXPECT_TRUE(StringUtil::base64ToImage("no picture").isNull());
}

TEST(StringUtil, GivesLocalMidnights)
{
    qputenv("TZ", "Asia/Shanghai");
    tzset();
    const QDateTime today = QDateTime::fromSecsSinceEpoch(StringUtil::todayZeroSecsSinceEpoch());
    const QDateTime tomorrow = QDateTime::fromSecsSinceEpoch(StringUtil::tomorrowZeroSecsSinceEpoch());
    const QDateTime month = QDateTime::fromSecsSinceEpoch(StringUtil::currentMonthZeroSecsSinceEpoch());
    for (const QDateTime &moment : {today, tomorrow, month})
        EXPECT_EQ(moment.time(), QTime(0, 0));
    EXPECT_EQ(today.daysTo(tomorrow), 1);
    EXPECT_EQ(month.date().day(), 1);
    EXPECT_EQ(month.date().month(), today.date().month());
}
