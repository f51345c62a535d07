#include <globals/PlayerStatus.h>

#include <gtest/gtest.h>

#include <string>

namespace {

struct Controller
{
    std::string reports;

    void note(const char *handler, int status, int code)
    {
        reports += handler + (" " + std::to_string(status)) + " " + std::to_string(code) + "\n";
    }

    void handlePlayerStatusNullCallBack(int status, int code) { note("null", status, code); }
    void handlePlayerStatusPlayCallBack(int status, int code) { note("play", status, code); }
    void handlePlayerStatusPauseCallBack(int status, int code) { note("pause", status, code); }
    void handlePlayerStatusStopCallBack(int status, int code) { note("stop", status, code); }
    void handlePlayerStatusReadyCallBack(int status, int code) { note("ready", status, code); }
    void handlePlayerStatusVideoSizeChange(int status, int code) { note("size", status, code); }
    void handlePlayerStatusRenderingStart(int status, int code) { note("rendering", status, code); }
    void handlePlayerStatusMessage(int status, int code) { note("message", status, code); }
    void handlePlayerStatusAutoCurise(int status, int code) { note("cruise", status, code); }
    void handlePlayerStatusFeCurrentStatus(int status, int code) { note("current", status, code); }
    void handlePlayerStatusEdgeReached(int status, int code) { note("edge reached", status, code); }
    void handlePlayerStatusPlaybackComplete(int status, int code) { note("complete", status, code); }
    void handlePlayerStatusEdge(int status, int code) { note("edge", status, code); }
    void handlePlayerStatusConnecting(int status, int code) { note("connecting", status, code); }
    void handlePlayerStatusBuffering(int status, int code) { note("buffering", status, code); }
    void handlePlayerStatusStoping(int status, int code) { note("stopping", status, code); }
};

} // namespace

TEST(PlayerStatus, ReachesTheMemberThatHandlesIt)
{
    Controller controller;
    for (int status = -1; status <= 22; ++status)
        routePlayerStatus(controller, status, 100 + status);
    EXPECT_EQ(controller.reports, "null 0 100\nplay 1 101\npause 2 102\nstop 3 103\nready 4 104\nsize 5 105\n"
                                  "rendering 6 106\nmessage 7 107\ncruise 11 111\ncurrent 12 112\nedge reached 13 113\n"
                                  "complete 14 114\nedge 15 115\nconnecting 17 117\nbuffering 18 118\n"
                                  "stopping 20 120\n");
}
