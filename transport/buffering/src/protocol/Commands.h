#pragma once

namespace KESH {

enum ClientCommand {
    CLIENT_START = 1,
    CLIENT_STOP = 2,
    CLIENT_THUMBNAIL = 3,
    CLIENT_QUERY = 4,
    CLIENT_APP_MESSAGE = 30,
    CLIENT_REQUEST = 33,
    CLIENT_RESPONSE = 34,
    CLIENT_SERVER_MESSAGE = 38,
    CLIENT_PLAYBACK_PARAM = 70,
};

enum IpcamCommand { IPCAM_CLIENT_LIMIT = 100 };

enum ServerCommand {
    SERVER_ERROR = 4,
    SERVER_BUFFERED_VIDEO_BEGIN = 5,
    SERVER_BUFFERED_VIDEO_END = 6,
    SERVER_CAMERA_REPLY = 10,
    SERVER_FACE_REGISTRATION = 12,
    SERVER_TRANSCODING = 20,
    SERVER_APP_REPLY = 30,
    SERVER_REQUEST = 33,
    SERVER_RESPONSE = 34,
    SERVER_MESSAGE = 38,
    SERVER_DISCONNECT = 200,
    SERVER_EVENT_CALL = 507,
};

// The "type" of a CLIENT_QUERY. Binary replies start with the same number.
enum CameraQuery {
    QUERY_SECTIONS = 100,
    QUERY_EVENTS = 101,
    QUERY_THUMBNAIL = 103,
    QUERY_SUSPEND = 106,
    QUERY_FEATURES = 120,
    QUERY_SDCARD = 200,
};

// The "type" of a camera's JSON reply.
enum CameraReply {
    REPLY_SDCARD = 7,
    REPLY_SUSPEND = 9,
    REPLY_FEATURES = 20,
};

enum MessageCommandCode { MESSAGE_FACE_QUERY = 6, MESSAGE_FACE_RESULTS = 8 };
enum MessageInfoType { INFO_FACE_DETECTION = 1, INFO_FACE_REGISTRATION = 2, INFO_FACE_QUERY = 4 };

} // namespace KESH
