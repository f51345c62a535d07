#pragma once

#include "net/socketAddress.h"

#include <memory>

namespace KESHBase {

// Holds a secret string.
class cryptStringImpl
{
public:
    virtual ~cryptStringImpl() = default;
    virtual int getLength() const = 0;
    virtual void copyTo(char *destination, bool terminate) const = 0;
    virtual std::string toString() const = 0;
    virtual std::unique_ptr<cryptStringImpl> copy() const = 0;
};

class emptyCryptStringImpl : public cryptStringImpl
{
public:
    int getLength() const override { return 0; }
    void copyTo(char *destination, bool terminate) const override
    {
        if (terminate)
            *destination = 0;
    }
    std::string toString() const override { return {}; }
    std::unique_ptr<cryptStringImpl> copy() const override { return std::make_unique<emptyCryptStringImpl>(); }
};

// A proxy is never connected to; its type only changes the order in which relay servers are tried.
struct proxySettings
{
    enum proxyType { PROXY_NONE = 0, PROXY_HTTPS = 1, PROXY_UNKNOWN = 3 };

    // The settings that allocators have published for all relay ports.
    static proxySettings &processWide()
    {
        static auto *settings = new proxySettings;
        return *settings;
    }

    bool mayBlockUdp() const { return type == PROXY_HTTPS || type == PROXY_UNKNOWN; }

    int type = PROXY_NONE;
    socketAddress address;
    std::string userAgent;
    std::string username;
    std::shared_ptr<const cryptStringImpl> password = std::make_shared<emptyCryptStringImpl>();
};

} // namespace KESHBase
