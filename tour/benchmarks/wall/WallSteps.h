#pragma once

// What an operator does with the full wall.

namespace wall {

constexpr int windowCount = 64;
constexpr int fullLayout = 201;

// Saves a square layout with a generated camera in each window, which the next sign-in restores.
void saveFullWall(int columns = 8);

int playingWindows();

// Returns when that many windows play.
void changeLayout(int mode, int windows);

void switchFullScreenOnAndOff();

// Opens each page of the title bar, and returns to the wall.
void visitPages();

} // namespace wall
