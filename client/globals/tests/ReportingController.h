/*
 * Stands in for a controller in the routing test. The handlers differ only in name and hand that
 * name with their two arguments to note, which appends one line to reports, so the text shows
 * which handlers ran, in what order and with what.
 */
#pragma once

#include <string>

// Records which of its handlers the player's status reports reach.
struct ReportingController
{
    // Grows with each call and is not cleared here, so a test that wants a fresh record needs a
    // new object.
    std::string reports;

    // __func__ is the bare name of the function it stands in, so it has to be taken in the handler
    // and not in note. Renaming a handler also changes the recorded text.
    void handlePlayerStatusNullCallBack(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusPlayCallBack(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusPauseCallBack(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusStopCallBack(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusReadyCallBack(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusVideoSizeChange(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusRenderingStart(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusMessage(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusAutoCurise(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusFeCurrentStatus(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusEdgeReached(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusPlaybackComplete(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusEdge(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusConnecting(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusBuffering(int status, int code) { note(__func__, status, code); }
    void handlePlayerStatusStoping(int status, int code) { note(__func__, status, code); }

private:
    // Status 1 with code 101 gives "1 handlePlayerStatusPlayCallBack 101" and a line break.
    void note(const std::string &handler, int status, int code)
    {
        reports += std::to_string(status) + " " + handler + " " + std::to_string(code) + "\n";
    }
};
