#pragma once

#include <Ardley/ExternalCorvaneIo.h>

#include <memory>
#include <string>
#include <vector>

// A stream of the stream buffer, which the host has created and started. The address names its handle as a decimal
// number: "tcpliveview://tcphandle=N", or the same with "rtpliveview".
class HandleStream final : public vosk::IExternalCorvaneIo
{
public:
    static bool handles(const std::string &address);
    // Null when the address names no stream.
    static std::shared_ptr<HandleStream> open(const std::string &address);

    int IoOpen(void *) override { return 0; }
    int IoReopen(void *) override { return 0; }
    int IoClose() override { return 0; }
    int IoRead(char *buffer, int capacity) override;

private:
    explicit HandleStream(void *handle) : m_handle(handle) {}

    void *const m_handle;
    std::vector<char> m_firstBytes; // they had to be read to see whether the stream exists
};
