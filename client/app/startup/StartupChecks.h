#pragma once

#include <QJsonObject>

// The operating system, processor, memory and graphics adapters. All values are strings.
QJsonObject describeComputer();

// Logs the client's build and the machine that it runs on.
void appVersionTolog();

// Warns with a modal message box if the system clock is a minute or more off the network time.
void CheckSystemTime();
