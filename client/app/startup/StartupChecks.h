#pragma once

#include <QJsonObject>

// The operating system, processor, memory and graphics adapters. All values are strings.
QJsonObject describeComputer();

// Logs the client's build and the machine that it runs on.
void appVersionTolog();

// Asks for the network time in the background. If the system clock is a minute or more off it, a modal message box
// warns.
void CheckSystemTime();
