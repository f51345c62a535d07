#pragma once

#include "support/Language.h"
#include "support/TestCase.h"

#include <Testbed/Service.h>

// Test cases in the whole client, started as `main` starts it, against a service of their own.
namespace tour {

// For faults, and for asking what has arrived.
testbed::Service &service();

// The tips for new users lie over the pages, so most test cases do without them.
enum class Tips { Dismissed, Shown };

// Signs in with the verification code and waits for the main window. The accounts are in testbed/organisation.json.
void signIn(User &user, const QString &phone = "13800000001", Tips tips = Tips::Dismissed);

// Fills in the sign-in window and presses its button. `credential` is the code or the password.
void submitSignIn(User &user, const QString &phone, const QString &credential);

// The other parts of signIn(), for a test case that looks at it more closely.
void dismissTips(const QString &phone);
void fillInSignIn(User &user, const QString &phone, const QString &credential);
void ignoreBusyMachine(); // or the main window would ask before each live view

// Announces that the next action ends the client. Any other end fails the test.
void expectExit();

// Writes a file of the client's "config" folder; for a test case's `prepare`.
void writeClientConfig(const char *fileName, const std::string &content);

// Runs the client on this thread and `runTests` on another, and ends the process with the result of `runTests`.
[[noreturn]] void runWithClient(const TestCase &testCase, Language language, int &argc, char **argv,
                                const std::function<int()> &runTests);

// Whether runWithClient() has been called in this process.
bool isClientRunning();

} // namespace tour
