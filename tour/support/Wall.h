#pragma once

#include "support/User.h"

#include <QMap>

class VideoCover;

// The windows of the client's video wall, as they look on the screen.
namespace tour {

// Serial numbers by window.
using Cameras = QMap<int, QString>;

// Waits until each window shows moving pictures of its camera, with their proportions kept on black.
void waitForCameras(User &user, const Cameras &cameras);

// Cameras of all four families.
const Cameras &sixteenCameras();
void watchSixteenCameras(User &user);

// The players' time-outs and the pause before a retry are longer than the usual time-out.
void waitLong(User &user, const QString &expectation, const std::function<bool()> &holds, int seconds = 30);

// Waits for a toast with this text; others may be visible too.
void waitForToast(User &user, const QString &text);

// What covers a window while it has no picture.
VideoCover &coverOf(User &user, int window);

} // namespace tour
