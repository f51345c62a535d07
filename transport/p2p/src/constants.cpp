#include <Wendal/P2PClient.h>

namespace KESHP2P {

const unsigned char P2P_LOG_DEBUG = 1;
const unsigned char P2P_LOG_TRACE = 2;
const unsigned char P2P_LOG_INFO = 3;
const unsigned char P2P_LOG_NOTICE = 4;
const unsigned char P2P_LOG_WARNING = 5;
const unsigned char P2P_LOG_ERROR = 6;
const unsigned char P2P_LOG_FATAL_ERROR = 7;

const unsigned char CHANNEL_UNKNOW = 0;
const unsigned char CHANNEL_NEW = 0x10;
const unsigned char CHANNEL_CREATE_OK = 0x20;
const unsigned char CHANNEL_CREATE_FAILED = 0x50;
const unsigned char CHANNEL_CLOSED = 0x60;

const unsigned char CHANNAL_TYPE_UNKNOWN = 0;
const unsigned char CHANNAL_TYPE_DIRECT = 1;
const unsigned char CHANNAL_TYPE_RETURN = 2;
const unsigned char CHANNAL_TYPE_DIRECT_LOCAL = 4;

const unsigned char SESSION_UNKNOW = 0;
const unsigned char SESSION_NEW = 1;
const unsigned char SESSION_CREATE_OK = 2;
const unsigned char SESSION_CREATE_FAILED = 3;
const unsigned char SESSION_CLOSED = 5;

const unsigned char SESSION_ONLY_DIRECT = 1;
const unsigned char SESSION_ONLY_RETURN = 2;
const unsigned char SESSION_NO_LIMIT = 3;

const unsigned char THROUGH_NAT_INFO = 1;
const unsigned char CHANNEL_TYPE = 2;
const unsigned char GET_SERVER = 3;

} // namespace KESHP2P
