/*
 * Starts the real program as a child process and judges it by what it prints, how it answers and
 * how it ends. Each Program reads its child's output through a pipe, and the address found in the
 * welcome text leads a Client to it. The welcome has to be read before the program is ended,
 * because it tells that the service is ready to be asked.
 */
#include "Client.h"

#include <PlatformOs/Folders.h>

#include <gmock/gmock.h>

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>

namespace {

// The running program, with settings of its own. Ends with the object at the latest.
class Program
{
public:
    explicit Program(const std::string &settingsFile)
    {
        int ends[2];
        if (pipe(ends) != 0)
            return;
        m_process = fork();
        if (m_process == 0) {
            dup2(ends[1], STDOUT_FILENO);
            // Set in the child only, so the environment of the tests stays as it was.
            setenv("DORVIK_DEPLOYMENT", settingsFile.c_str(), 1);
            execl(PROGRAM, PROGRAM, nullptr);
            // Reached only if the program could not be started. Unlike exit, this does not flush
            // buffers or run handlers copied from the parent.
            _exit(127);
        }
        // While the parent held this end open, reading would never come to an end after the child
        // had gone.
        close(ends[1]);
        m_output = fdopen(ends[0], "r");
    }

    ~Program()
    {
        if (m_process > 0)
            end(SIGKILL);
        fclose(m_output);
    }

    // What it prints until it says how to end it.
    std::string welcome()
    {
        std::string text;
        // Looks at the text before reading on, because a running program prints no more and fgets
        // would wait. If the program ends by itself, the end of its output ends the loop.
        for (char line[500]; text.find("Ctrl+C") == std::string::npos && fgets(line, sizeof line, m_output);)
            text += line;
        return text;
    }

    int end(int signal)
    {
        kill(m_process, signal);
        return waitForEnd();
    }

    int waitForEnd()
    {
        int status = -1;
        waitpid(m_process, &status, 0);
        // Forgets the process once it is reaped, so that the destructor does not signal a number
        // that may belong to another one.
        m_process = -1;
        return status;
    }

private:
    pid_t m_process = -1;
    FILE *m_output = nullptr;
};

std::string urlIn(const std::string &text)
{
    const auto start = text.find("https://");
    return text.substr(start, text.find('.', start) - start);
}

} // namespace

TEST(Program, SaysHowToSignInAndEndsWhenAsked)
{
    const std::string settingsFile = os::writableFolder() + "/deployment.json";
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // a program reads it. Port 0 lets the system choose, which allows two programs side by side.
    std::ofstream(settingsFile) << R"({"service": "https://localhost:0", "extraCertificateFile": "own/authority.pem"})";
    Program first(settingsFile), second(settingsFile); // started together: both create the CA, and one of them wins
    for (Program *program : {&first, &second}) {
        const std::string welcome = program->welcome();
        EXPECT_THAT(welcome, testing::HasSubstr("13800000001  code 246810"));
        Client client(urlIn(welcome));
        client.trust(os::writableFolder() + "/own/authority.pem");
        EXPECT_EQ(client.send("GET", "unknown").status, 404);
    }
    // A status of 0 means that the program caught the signal and returned 0; death by the signal
    // would give another value.
    EXPECT_EQ(first.end(SIGTERM), 0);
    EXPECT_EQ(second.end(SIGINT), 0);
}

TEST(Program, LeavesTheFieldToAServiceElsewhere)
{
    const std::string settingsFile = os::writableFolder() + "/deployment.json";
    std::ofstream(settingsFile) << R"({"service": "https://cameras.example"})";
    Program program(settingsFile);
    EXPECT_THAT(program.welcome(), testing::HasSubstr("a service elsewhere"));
    EXPECT_EQ(program.waitForEnd(), 0);
}
