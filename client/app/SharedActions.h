#pragma once

#include <QJsonObject>
#include <QString>

#include <optional>

class QWidget;

// What several parts of the main window and its title bar do. GUI thread only, but for fetchRegionPage().

// While a polling task runs, asks whether to stop it, and does so. False when the operator keeps it running.
bool confirmStopPolling(QWidget *window);

// Asks the partner platform for the page of the organisation's region; empty when it has no region. Nothing when the
// platform does not respond, or while the organisation has not been listed. Blocks; any thread may call it.
std::optional<QJsonObject> fetchRegionPage();

// The service's description of a newer version, with "appUrl" and "latestVersion"; empty when there is none. Nothing
// when the service does not say. Blocks.
std::optional<QJsonObject> fetchAvailableUpdate();

// Aborts all requests, stops the players and the relay program, and ends the process with exit code 0. No destructor
// runs, since a request may be waiting further up the stack.
[[noreturn]] void endProcess();
