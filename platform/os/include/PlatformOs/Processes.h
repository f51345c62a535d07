#pragma once

#include <PlatformOs/Export.h>

#include <string>
#include <vector>

namespace os {

// The local name of a program: "Kilbury" for "Kilbury.exe" or "Kilbury".
PLATFORMOS_API std::string programFileName(const std::string &name);

// The user's own processes whose program file has this name (letter case ignored), the caller's own one last.
PLATFORMOS_API std::vector<int> processesOf(const std::string &programName);

// Ends those of the caller's desktop session at once, the caller's own one last. Returns how many were ended.
PLATFORMOS_API int killProcesses(const std::string &programName);

// A program that this one has started, without input and with unseen output. Starting it does not copy the page tables,
// which would hold up all threads of a large process.
class PLATFORMOS_API StartedProgram
{
public:
    StartedProgram() = default;
    ~StartedProgram(); // kills it
    StartedProgram(const StartedProgram &) = delete;
    StartedProgram &operator=(const StartedProgram &) = delete;

    // The file and its arguments; a name without a folder is looked up in PATH. Returns 0 or an error number. Once per
    // object.
    int start(std::vector<std::string> command);

    // 0 if it never started.
    int id() const { return m_id; }

    // Readable once the program has ended; -1 if it never started.
    int endDescriptor() const { return m_endDescriptor; }

    // Whether it has ended, for which it waits so long; -1 is for ever.
    bool waitForEnd(int milliseconds);
    bool hasSucceeded() const { return m_hasEnded && m_status == 0; }

    // Once it has ended. As in a shell, 128 and the signal's number for a program that a signal has ended.
    int exitCode() const;
    void kill();

private:
    int m_id = 0;
    int m_endDescriptor = -1;
    bool m_hasEnded = false;
    int m_status = 0; // as waitpid gives it
};

} // namespace os
