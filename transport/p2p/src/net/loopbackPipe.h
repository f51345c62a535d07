#pragma once

namespace KESHBase {

// Two sockets on 127.0.0.1 that are connected to each other.
class loopbackPipe
{
public:
    loopbackPipe() = default;
    loopbackPipe(const loopbackPipe &) = delete;
    loopbackPipe &operator=(const loopbackPipe &) = delete;
    ~loopbackPipe() { close(); }

    // `type` is SOCK_STREAM or SOCK_DGRAM. Returns 0, or -1 on failure.
    int create(int type);
    void close();

    int first() const { return m_sockets[0]; }
    int second() const { return m_sockets[1]; }

private:
    bool connectStreams();
    bool connectDatagrams();

    int m_sockets[2] = {-1, -1};
};

} // namespace KESHBase
