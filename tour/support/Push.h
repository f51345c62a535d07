#pragma once

#include "support/User.h"

#include <PushService/PushService.h>

// For test cases in which messages are pushed to the whole client, through the real relay program.
namespace tour {

// Called before the client starts.
void startPushService();
testbed::PushService &pushService();

// Signs in and waits until the relay program has logged in: what is pushed earlier is lost.
void signInWithRelay(User &user);

// The process id of this client's relay program; 0 when it has none.
int relayProcess();

// Lets the testbed push a message of its own making, as the command in its README does.
void push(const char *code, const char *camera = "");

} // namespace tour
