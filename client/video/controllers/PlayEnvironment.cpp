#include "PlayEnvironment.h"

PlayEnvironment &playEnvironment()
{
    // Never destroyed: a worker that hangs in a request may outlive the static objects.
    static auto *const environment = new PlayEnvironment;
    return *environment;
}
