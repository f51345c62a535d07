#pragma once

#include <QString>

#include <chrono>

// What a random run has done, in memory that the client's process shares with the one that watches it. So it outlives
// a crash, and goes on after a restart.
namespace tour::journal {

using Clock = std::chrono::steady_clock;

// Starts the client's process, and another one whenever the operator has closed the client. Returns only in these
// processes; the caller's own process ends with the result of the run.
void superviseClients();

unsigned seed();
bool isTimeOver();

// Starts an action. Its number tells which random choices belong to it.
unsigned nextAction();
void describe(const QString &action);

// Ends the run: no further client is started.
void finish();

} // namespace tour::journal
