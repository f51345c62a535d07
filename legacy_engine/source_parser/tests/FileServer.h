#pragma once

#include <atomic>
#include <string>
#include <thread>

// Serves the files of the test's home folder over HTTP, one request to a connection. A POST request gets one too.
class FileServer
{
public:
    FileServer();
    ~FileServer();

    std::string url(const std::string &name) const { return m_url + name; }

    // So many of the next responses end after this many bytes.
    std::atomic<int> cutCount{0};
    static constexpr size_t cutLength = 50000;
    enum Kind {
        Usual,
        Simple,  // sends every file as a whole, without its length
        Thrifty, // sends a file as a whole when that is what is asked for, and says that it could send parts
        InParts, // sends no more than 100 kB at once
        Proxied, // says that it could send parts, but never does: a proxy has left out what was asked for
    };
    std::atomic<Kind> kind{Usual};
    // A file that redirects to itself, and how often it has.
    static constexpr char redirectingName[] = "loop.mp4";
    std::atomic<int> redirectCount{0};
    // Playlists that go on until the client leaves, or has got far more than it should. The latter sets the flag.
    static constexpr char endlessName[] = "endless";
    std::atomic<bool> isEndlessRead{false};
    // Accepts connections and does not respond.
    std::atomic<bool> isSilent{false};

private:
    void serve(int client);
    void sendEndless(int client);

    const int m_listener;
    std::string m_url;
    std::thread m_thread;
};
