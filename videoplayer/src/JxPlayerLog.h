#pragma once

#include <condition_variable>
#include <cstdio>
#include <deque>
#include <mutex>
#include <string>
#include <thread>

// The log of one player: a file per day, written by a thread of its own. Any thread may add lines; they wait in a
// bounded queue while the log is stopped. One thread at a time starts and stops it.
class JxPlayerLog
{
public:
    ~JxPlayerLog() { StopLog(); }

    // The file is "<basePath>-YYYYMMDD.log". A full one becomes "<basePath>-full.log", and the oldest logs of the
    // folder are removed.
    void StartLog(const std::string &basePath);
    void StopLog();

    // Adds the prefix and masks secrets.
    void WriteLog(const char *format, ...) __attribute__((format(printf, 2, 3)));

    // Returns the number of waiting lines.
    int WriteLine(std::string line);

    static std::string MakePrefix();

private:
    std::string FileNameForToday() const;
    bool OpenFile();
    void WriteLines();
    bool SwitchFile(); // at midnight, and when it is full

    // The writer's, while it runs.
    std::string m_basePath;
    std::string m_fileName;
    std::FILE *m_file = nullptr;

    std::mutex m_mutex; // guards m_lines and m_isRunning
    std::condition_variable m_changed;
    std::deque<std::string> m_lines;
    bool m_isRunning = false;
    std::thread m_writer;
};

// Without the user part and the query, which may hold credentials.
std::string PrintableUrl(const std::string &url);
