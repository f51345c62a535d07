#pragma once

#include <Pennock/Pennock.h>

#include <functional>
#include <vector>

// Every operation that changes the database, for tests that need them all. `number` tells one user's values from
// another's; it is the user's window of the live view, too.
struct Write
{
    const char *name;
    std::function<bool(Pennock &)> run;
};

std::vector<Write> storesOf(const QString &user, int number);
std::vector<Write> deletionsOf(const QString &user, int number);

// Asks for all that storesOf stores.
void expectStored(Pennock &database, const QString &user, int number);
