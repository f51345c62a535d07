#include <Ardley/GlobalConfiger.h>
#include <Ardley/VoskLog.h>

#include <gmock/gmock.h>
#include <json/json.h>

using namespace vosk;
using namespace testing;

namespace {

std::vector<std::string> lines;

void collect(LogLevel, const char *line)
{
    lines.emplace_back(line);
}

struct Statistics : Test
{
    Statistics() { config.GetConfigBaseData().bLogCollect = 1; }

    GlobalConfiger config;
    CLogCollection &collection = config.GetLogCollection();
    LogCollectionData &data = collection.GetLCData();
    char buffer[StatisticsBufferSize] = {};
};

} // namespace

TEST(VoskLog, FiltersCutsAndMasksLines)
{
    VoskLog &log = VoskLog::instance();
    log.set_cb(collect);
    log.error("before init\n");
    log.init(LogLevel::error, collect);
    log.warn("below the level\n");
    log.error("URL[%s]\n", R"(ipcamera://{"deviceId":"d1","secretKey":"hunter2","token":"hunter3"})");
    log.error("%s", std::string(50000, '.').c_str());
    log.init(LogLevel::silent, nullptr);

    ASSERT_EQ(lines.size(), 2u);
    EXPECT_THAT(lines[0], MatchesRegex(R"(\[[-0-9]{10} [:.0-9]{12} tid:[0-9]+\]URL.*d1.*)"));
    EXPECT_THAT(lines[0], Not(HasSubstr("hunter")));
    EXPECT_EQ(lines[1].size(), 40959u);
}

TEST_F(Statistics, RenderingStartDocument)
{
    data.llSessionId = 5000000000;
    data.dwIoConnect = 5;
    collection.GetLogCollectionRenderingStart(&config, buffer, 1);
    EXPECT_STREQ(buffer,
                 R"({"action":"codecchanged","audiotyp":0,"codecmod":0,"dcversion":"3.3","firstvid":4294967295,)"
                 R"("firstvidnonet":4294967290,"iocon":5,"opencost":0,"openglmod":1,"playtyp":0,)"
                 R"("sessionid":5000000000,"version":"4.5.2.104_bfadf8dec","videores":100,"videotyp":0})"
                 "\n");
}

TEST_F(Statistics, StopDocument)
{
    data.dwDuration = 2000;
    data.dwBufferTimeLen = 500;
    data.dwStopError = 60007;
    collection.GetLogCollection_FishEyeType(2);
    collection.GetLogCollection_FishEyeType(5);
    config.onErrorCallback(60012, "read", "a \"quote\"", -58);
    collection.GetLogCollectionStopped(&config, buffer, 0);
    EXPECT_STREQ(buffer, R"({"action":"playerstop","sessionid":"0","dcversion":"3.3","playtyp":0,"iotyp":0,)"
                         R"("videodec":0.000,"livedelay":0,"fetype":9,"duration":2.000,"fps":0.000,"livedynbuf":0,)"
                         R"("playbackcach":0,"precisereq":0,"bufcnt":0,"buftimelen":0.500,"bufrate":0.25,)"
                         R"("staticvidlen":0.000,"reqdatasize":0.000,"recvdatasize":0.000,"stoperror":60007,)"
                         R"("stoperrmsg":"receive data timeout","lasterror":60012,"errormsg":"read a \"quote\":-58"})");
}

TEST_F(Statistics, ALongErrorMessageIsCutAndTheDocumentStaysValid)
{
    config.onErrorCallback(1, std::string(9000, '\1'), "", 0);
    collection.GetLogCollectionStopped(&config, buffer, 1);
    EXPECT_THAT(std::strlen(buffer), AllOf(Gt(6000u), Lt(StatisticsDocumentSize)));
    Json::Value document;
    std::istringstream(buffer) >> document;
    EXPECT_EQ(document["action"], "playerswitch");
}
