/*
 * Holds a stream's connection settings as plain values and strings, and the smaller set that can
 * change later.
 */
#pragma once

#include <Corvane/Types.h>

#include <string>

namespace KESH {

// A stream's own copy of its connection record.
struct ConnectParams
{
    ConnectParams() = default;
    explicit ConnectParams(const _TCPBufferConnectParam &record);

    // Both parts are needed: channel 0 with the flag set counts, while -1 with the flag, or 3
    // without it, does not.
    bool namesChannel() const { return haschannelno && channelno >= 0; }

    int mode = 0;
    int longtime = 0;
    int port = 0;
    int playmode = 0;
    bool haschannelno = false;
    int channelno = -1;
    std::string servername, ipv6servername, streamname;
    std::string key, username, password, devicename;
    std::string deviceid, dstdeviceid, cloudtoken, unifiedid, shareid, productkey;
    std::string purchaseinitpath, certificatepath, locale, extrarequest;
    std::string apkey, apiv;
};

// What CONFIG_CONNECT_PARAM changes.
struct ConnectUpdate
{
    std::string dstdeviceid, cloudtoken, serveripv4, serveripv6;
    int port = 0;
};

} // namespace KESH
