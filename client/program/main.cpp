/*
 * Starts the client and returns the result of run() as exit code.
 */
#include "app/startup/Client.h"

int main(int argc, char **argv)
{
    Client client(argc, argv);
    return client.run();
}
