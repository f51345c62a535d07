#pragma once

#include <cstdint>

// The records, codes and callbacks of the stream buffer's interface. The header links nothing, so code that only
// parses the stream format may include it alone. Every char array holds a NUL-terminated string.
namespace KESH {

struct _TCPBufferInitParam
{
    char stunserver[32]; // the peer-to-peer transport starts only when both host lists are given
    char turnserver[32];
    std::int32_t stunport;
    std::int32_t turnport;
    std::int32_t ipmodepriority; // 0 follow the resolver's order, 1 prefer IPv4, 2 prefer IPv6
    char workdir[264];           // not used: the CAs are kept in memory
};

// Who connects to which device, and through which relay server.
struct _TCPBufferConnectParam
{
    std::uint8_t mode; // 0 account stream, 1 shared stream
    std::uint8_t longtime;
    char servername[260]; // the relay address; in lookup mode an optional relay address followed by the lookup URL
    char ipv6servername[260];
    char streamname[30]; // the camera's channel, such as "720p"
    std::int32_t port;
    std::uint8_t reserved; // clients set it to 1
    char key[100];
    char username[260];
    char password[260];
    char devicename[260];
    char deviceid[60];    // this end
    char dstdeviceid[60]; // the camera
    char cloudtoken[100];
    char unifiedid[260];
    char shareid[30];
    char productkey[100]; // required for websocket streams
    char purchaseinitpath[260];
    char certificatepath[260];
    char locale[320];
    char extrarequest[520]; // sent in the connect request; may fill the array without a terminator
    char apkey[32];         // access-point link; may fill the array without a terminator
    char apiv[33];
    std::int32_t playmode;
    std::uint8_t haschannelno;
    std::int32_t channelno;
};

struct _tagtsParam
{
    void *pParam1; // the _TCPBufferConnectParam; it is copied
    void *pParam2;
    std::int32_t nParam1Size;
    std::int32_t nParam2Size;
};

// The bits of the flags of KQ_player_ts_create.
enum CreationFlag : std::uint32_t {
    FLAG_LOOKUP = 1u << 1,        // ask the client for the relay address through the internal callback
    FLAG_CHECK_HANDLES = 1u << 2, // validate handles against the registry; process-wide, the last creation decides
    FLAG_OPTION_5 = 1u << 5,
    FLAG_OPTION_6 = 1u << 6,
    FLAG_WEBSOCKET = 1u << 7, // the client's message stream to the service; it has no camera
    FLAG_CLEAR_TEXT = 1u << 8,
    FLAG_MESSAGE_STREAM = 1u << 9, // a camera stream that also carries application messages
    FLAG_REQUEST_TYPE_7 = 1u << 10,
    FLAG_PRECONNECT = 1u << 11, // starting playback ends a reconnect wait
    FLAG_P2P = 1u << 12,
    FLAG_AP_MODE = 1u << 13, // a direct link to a camera that is its own access point
    FLAG_OWN_DEVICE = 1u << 14,
    FLAG_REQUEST_TYPE_10 = 1u << 15,
};

enum EuChannelMode : int {
    CHANNEL_MODE_NONE = -1,
    CHANNEL_MODE_RELAY = 0,
    CHANNEL_MODE_P2P_DYNAMIC = 1, // direct or return, whichever the transport gives
    CHANNEL_MODE_P2P = 2,
    CHANNEL_MODE_RETURN = 3,      // peer-to-peer through the transport's own relay
    CHANNEL_MODE_AUTO_SELECT = 4, // the stream's link strategy chooses
    CHANNEL_MODE_P2P_LOCAL = 5,
};

// The commands of KQ_player_set_config; each takes a string.
enum TSRUNNINGCONFIGCMD : int {
    CONFIG_LIVE_STRATEGY = 1,
    CONFIG_PLAYBACK_PARAM = 2,
    CONFIG_PLAYBACK_STRATEGY = 3,
    CONFIG_CONNECT_PARAM = 4, // JSON with "dstdeviceid", "cloudtoken", "serveripv4", "serveripv6", "port"

    // The milliseconds that a live view may fall behind its camera. Then it goes on with the newest key frame, over a
    // new connection or session, and readers get ERR_FELL_BEHIND once. "0", as at first: it never does that.
    CONFIG_LONGEST_DELAY = 5,
    // The camera has changed its quality, so that older video is not worth waiting for. The string is ignored.
    CONFIG_NEW_QUALITY = 6,
};

enum TCPBufferLogLevel : int {
    TCPBUFFER_LOG_OFF = 0,
    TCPBUFFER_LOG_ON = 1,
};

enum TcpBufferError : int {
    TCPBUFFER_OK = 0,
    ERR_FAILED = -1,
    ERR_INVALID_PARAM = -2,
    ERR_NO_MEMORY = -3,
    ERR_CREATE_LOCK = -4,
    ERR_NO_TLS_CONTEXT = -5,
    ERR_CREATE_SOCKET = -6,
    ERR_CONNECT = -7, // also the subtype with which uploads end when the connection ends
    ERR_CREATE_TLS = -8,
    ERR_ATTACH_TLS = -9,
    ERR_TLS_HANDSHAKE = -10,
    ERR_ENCODE = -11,
    ERR_WRITE = -12,
    ERR_READ = -13,
    ERR_REFUSED = -14,
    ERR_BAD_FRAME = -15,
    ERR_BAD_PACKAGE = -16,
    ERR_NON_BLOCKING = -17,
    ERR_SOCKET_ERROR = -18,
    ERR_CONNECT_WAIT = -19,
    ERR_CONNECT_TIMEOUT = -20,
    ERR_RELAY_2011 = -22,
    ERR_RELAY_2001 = -26, // also relay result 16007
    ERR_RELAY_2008 = -27,
    ERR_RELAY_2009 = -28,
    ERR_RELAY_2014 = -29,
    ERR_BAD_HANDLE = -30,
    ERR_HEAD_LENGTH = -30,
    ERR_STREAM_ENDED = -31, // by the relay
    ERR_NULL_RECORD = -33,
    ERR_QUERY_TIMEOUT = -34,
    ERR_DEVICE_TIMEOUT = -37,
    ERR_NO_SDCARD = -39,
    ERR_SUSPEND_REFUSED = -40,
    ERR_QUERY_RUNNING = -45,
    ERR_QUERY_STOPPED = -47,
    ERR_BAD_AUDIO_FILE = -48,
    ERR_STOPPING = -49,
    ERR_NOT_IN_LAN = -50,
    ERR_NO_IPV6_ADDRESS = -51,
    ERR_RESOLVE = -52,
    ERR_LOAD_CERTIFICATES = -53,
    ERR_EXCHANGE_TIMEOUT = -54,
    ERR_SOCKET_WAIT = -55,
    ERR_WRITE_TIMEOUT = -56,
    ERR_CLOSED_BY_RELAY = -57,
    ERR_NO_PONG = -58,
    ERR_LOOKUP_TIMEOUT = -59,
    ERR_LOOKUP_RESPONSE = -60,
    ERR_NO_CERTIFICATE_FILE = -61,
    ERR_FELL_BEHIND = -62, // see CONFIG_LONGEST_DELAY
};

enum PackageType : std::uint8_t {
    PACKAGE_AUDIO = 1,
    PACKAGE_VIDEO = 2,
    PACKAGE_AUDIO_CONFIG = 3,
    PACKAGE_VIDEO_CONFIG = 4,
    PACKAGE_THUMBNAIL = 5,
    PACKAGE_UTC = 6, // no payload: bytes 8 to 15 of the header are the next key frame's UTC in ms, as an int64
    PACKAGE_DETECTION = 13,
    PACKAGE_DETECTION_UNTIMED = 17,
    PACKAGE_LOG_FILE = 19,
    PACKAGE_PLAYBACK_MARK_200 = 200, // memory-card playback marks; the rest of the header is zero
    PACKAGE_PLAYBACK_MARK_201 = 201,
};

// Starts every record that KQ_player_read_data delivers; `data_size` bytes of payload follow. Little-endian, and not
// aligned within the stream: copy it out.
struct _TCPRelayHeader
{
    std::uint8_t package_type;
    std::uint8_t key_frame;
    std::uint16_t duration; // ms
    std::uint32_t data_size;
    std::uint32_t start_time; // ms
    std::uint32_t seq;
};
static_assert(sizeof(_TCPRelayHeader) == 16);

// KQ_player_read_data delivers all that is buffered or nothing, so a reader needs a buffer of this size.
constexpr int MEDIA_BUFFER_SIZE = 2097152;

struct _TCP_INTIMELINEPARAM
{
    std::int64_t starttime;
    std::int64_t endtime;
    std::int64_t pagesize;
};

struct TimelineEvent
{
    char id[64];
    char type[64];
    std::int64_t starttime;
    std::int64_t endtime;
};

struct TimelineSection
{
    char id[64];
    std::int64_t starttime;
    std::int64_t endtime;
};

// Zero it before a query; KQ_player_release_timeline_list frees the arrays.
struct _TCP_OUTTIMELINEPARAM
{
    std::uint8_t reserved[24];
    std::int32_t hasmore;
    TimelineEvent *events;
    std::int32_t eventcount;
    TimelineSection *sections;
    std::int32_t sectioncount;
};

struct SDCardInfo_t
{
    std::int64_t freesize; // bytes
    std::int64_t totalsize;
    std::int32_t bwriting;
};

struct _APModeUpdateParam
{
    char servername[32];
    std::int32_t port;
    char apkey[32]; // key and IV may fill their arrays without a terminator
    char apiv[32];
};

struct _Aspect_Ratio_
{
    std::int32_t width;
    std::int32_t height;
};

// The `event` of a PlayerCallback.
enum TalkStatus : int {
    TALK_UNKNOWN = 0,
    TALK_IDLE = 1,
    TALK_BUSY = 2, // the camera talks with another client
};

// The "type" member of the JSON of a PlayerCommonCallback.
enum CommonMessageType : int {
    COMMON_LINK = 1, // "data" is 1 when the relay connection came up and 0 when it ended
    COMMON_FACE_REGISTERED = 2,
    COMMON_FACE_REFUSED = 3,
    COMMON_RELAYED_MESSAGE = 4,
    COMMON_EVENT_CALL = 5,
};

// The `type` of a PlayerInternalCallback.
enum LookupType : int {
    LOOKUP_ASSIGN = 0,
    LOOKUP_LIST = 1,
};

// The `type` of a PlayerTypeCallback.
enum NotificationType : int {
    NOTIFY_ERROR_16007 = 7,
    NOTIFY_TRANSCODING = 9,
    NOTIFY_ERROR_1165 = 11,
    NOTIFY_BASE_TIME = 15,
    NOTIFY_P2P_CLIENT_LIMIT = 16,
    NOTIFY_STATISTICS = 17,
    NOTIFY_PRE_SETUP = 18,
    NOTIFY_ROUND_TRIP = 19,
    NOTIFY_LIVE_COUNT = 20,
    NOTIFY_APP_REPLY = 21,
    NOTIFY_THUMBNAIL = 22,
    NOTIFY_FACE_REGISTRATION = 23,
    NOTIFY_FACE_DETECTION = 24,
    NOTIFY_LINK_SWITCH = 25,
    NOTIFY_P2P_CHANNEL = 26,
    NOTIFY_AUDIO_FILE_END = 27,
    NOTIFY_AUDIO_FILE_PROGRESS = 28,
    NOTIFY_DISCONNECT_REQUEST = 29,
    NOTIFY_LOG_PROGRESS = 31,
    NOTIFY_LOG_END = 32,
    NOTIFY_LOCAL_MISMATCH = 33,
};

// Callbacks run on the library's threads. Their arguments are valid only during the call, and they must neither block
// nor destroy the stream.
using PlayerCallback = void (*)(int event, void *data, void *user);
using PlayerCommonCallback = void (*)(char *json, void *user);
using PlayerInternalCallback = void (*)(int type, char *json, void *user);
using PlayerTypeCallback = void (*)(int type, int subtype, void *json, unsigned char *bytes, void *user);
using PlayerStreamCallback = void (*)(_TCPRelayHeader *header, void *data, void *user);
using PlayerHostResolver = int (*)(char *name, char *out, int size);

} // namespace KESH
