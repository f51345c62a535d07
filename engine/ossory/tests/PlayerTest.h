/*
 * Gives the player tests a window to draw in and the means to judge the result: frame numbers read
 * from the screen, and the output of ffmpeg and ffprobe for saved files.
 */
#pragma once

#include "FootageCamera.h"
#include "TestPlayer.h"

#include <TestScreen/Screen.h>

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

// A window on a screen of the test's own, and no sound device.
struct PlayerTest : testing::Test
{
    PlayerTest() { setenv("PULSE_SERVER", "/nonexistent", 1); }

    static std::string path(const std::string &name) { return std::string(getenv("HOME")) + '/' + name; }

    // What a shell command prints.
    static std::string run(const std::string &command)
    {
        std::string output;
        FILE *pipe = popen((command + " 2>&1").c_str(), "r");
        // An int tells EOF from the byte 0xFF, which occurs when a command prints raw pixels.
        for (int character; (character = fgetc(pipe)) != EOF;)
            output += char(character);
        pclose(pipe);
        return output;
    }

    static std::string probe(const std::string &file, const std::string &stream, const std::string &entries)
    {
        return run("ffprobe -v error -count_frames -of csv=p=0 -select_streams " + stream +
                   " -show_entries stream=" + entries + " " + file);
    }

    int shownFrame() const { return screen.frameNumber(window); }

    // Waits until this many further frames have been on the screen.
    bool showsFrames(int count) const
    {
        int last = shownFrame();
        return eventually([&] {
            const int number = shownFrame();
            // Repeats and unreadable pictures (-1) do not count, nor does the frame shown at the
            // start: from 7, the readings 7, -1, 8 count once.
            count -= number >= 0 && std::exchange(last, number) != number;
            return count <= 0;
        });
    }

    // Must stay above window, which is created on it during initialisation.
    testbed::Screen screen;
    const std::uintptr_t window = screen.createWindow(0, 0, 320, 180);
    const footage::Clip &aac = footage::audio(footage::AudioCodec::Aac);
    const footage::Clip &g711 = footage::audio(footage::AudioCodec::G711A);
};
