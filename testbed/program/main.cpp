// dorvik-testbed: the cloud service on this machine, for people who try out the client.

#include <Testbed/Service.h>

#include <Deployment/Deployment.h>

#include <csignal>
#include <cstdio>

int main()
{
    // Before any thread starts, so that none of them takes the signal.
    sigset_t endings;
    sigemptyset(&endings);
    sigaddset(&endings, SIGINT);
    sigaddset(&endings, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &endings, nullptr);

    std::string problem;
    const auto service = testbed::Service::start(problem);
    if (!service) {
        std::fprintf(stderr, "The local service cannot start: %s\n", problem.c_str());
        return 1;
    }
    std::printf("The local service is at %s. Sign in with one of these phone numbers:\n%s"
                "Clients trust it by %s. Ctrl+C ends it.\n",
                service->url().c_str(), service->accounts().c_str(), deployment::extraCertificateFile().c_str());
    std::fflush(stdout);

    int signal = 0;
    sigwait(&endings, &signal);
    return 0;
}
