// dorvik-testbed: the cloud service on this machine, for trying out the client.

#include <Deployment/Deployment.h>
#include <IceServers/IceServers.h>
#include <PushService/PushService.h>
#include <Testbed/Service.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>

int main(int argc, char **argv)
{
    if (argc != 1 && argc != 3) {
        std::fputs("dorvik-testbed [BRANCHES CAMERAS]   adds so many to those in organisation.json\n", stderr);
        return 2;
    }

    // Before any thread starts, so that none of them takes the signal.
    sigset_t endings;
    sigemptyset(&endings);
    sigaddset(&endings, SIGINT);
    sigaddset(&endings, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &endings, nullptr);

    if (!testbed::Service::isWantedHere()) {
        std::puts("The settings name a service elsewhere, so none is started here.");
        return 0;
    }
    std::string message;
    const auto service = testbed::Service::start(message);
    if (!service) {
        std::fprintf(stderr, "%s\n", message.c_str());
        return 1;
    }
    if (argc == 3)
        service->generate(std::atoi(argv[1]), std::atoi(argv[2]));
    const testbed::IceServers iceServers(testbed::IceServers::usualStunPort, testbed::IceServers::usualRelayPort);
    if (iceServers.stunPort() == 0 || iceServers.relayPort() == 0)
        message += "\nThe port of the STUN or the TURN server is in use: peer-to-peer streams may not connect.";
    const std::string pushAddress = deployment::text("push.production");
    const testbed::PushService pushService(*service, std::atoi(pushAddress.c_str() + pushAddress.rfind(':') + 1));
    message += pushService.port() == 0 ? "\nThe port of the push service is in use: no alarms will be pushed."
                                       : "\ntestbed/README.md shows how to push an alarm by hand.";
    std::printf("%s\nCtrl+C ends it.\n", message.c_str());
    std::fflush(stdout);

    int signal = 0;
    sigwait(&endings, &signal);
    return 0;
}
