#include "p2p/CTolvaneP2PCamera.h"

#include "helpers/Log.h"

#include <Lobrey/Camera.h>

#include <algorithm>

namespace netsdk {

namespace {

constexpr std::size_t longestText = 128;
constexpr std::int32_t maxNetworks = 341;

struct Movement
{
    int code;
    const char *name;
};

constexpr Movement stop{1, "stop"};
constexpr Movement movements[] = {{0, "down"},
                                  {2, "up"},
                                  {4, "right"},
                                  {6, "left"},
                                  {10, "direction on"},
                                  {11, "direction off"},
                                  {16, "Left one step"},
                                  {17, "Up one step"},
                                  {18, "Right one step"},
                                  {19, "Down one step"},
                                  {20, "move auto"},
                                  {41, "zoomin"},
                                  {42, "zoomout"},
                                  {64, "lights on"},
                                  {65, "lights off"},
                                  {66, "air condition on"},
                                  {67, "air condition off"},
                                  {68, "windows open"},
                                  {69, "windows close"},
                                  {70, "windows stop"}};

std::string build_wifi_json(const std::vector<WifiNetwork> &networks)
{
    std::string json = "{";
    for (const WifiNetwork &network : networks) {
        json += json.size() == 1 ? R"("array":[)" : ",";
        json += R"({"SSID":)" + quoted(textOf(network.name)) + R"(,"QUALITY":)" + std::to_string(network.quality) +
                R"(,"AUTH":)" + std::to_string(network.authentication) + R"(,"ENC":)" +
                std::to_string(network.encryption) + R"(,"MODE":)" + std::to_string(network.mode) + '}';
    }
    return json + (networks.empty() ? "" : "],") + R"("size":)" + std::to_string(networks.size()) + '}';
}

// With its zero, or nothing when it is too long.
std::optional<std::string_view> limited(const char *text)
{
    if (!text || std::strlen(text) > longestText)
        return std::nullopt;
    return std::string_view(text, std::strlen(text) + 1);
}

} // namespace

int CTolvaneP2PCamera::control(int code)
{
    return request(Decoder_Control_Req, bytesOf(std::uint8_t(code)), "UDTT_Session_Write()'s result[%d] is error.");
}

int CTolvaneP2PCamera::ptz_control(int command, int)
{
    const auto found = std::find_if(std::begin(movements), std::end(movements),
                                    [=](const Movement &movement) { return movement.code == command; });
    const Movement &movement = found == std::end(movements) ? stop : *found;
    NETSDK_LOG("PtzCtrlStandard()'s receive command is %s.", movement.name);
    return control(movement.code);
}

int CTolvaneP2PCamera::ptz_preset_control(int preset, int mode)
{
    if (preset < 1 || preset > 10 || (mode != 0 && mode != 1)) {
        NETSDK_LOG("ptz_preset_control()'s parameter is error.");
        return -1;
    }
    NETSDK_LOG("Process ptz_preset_control() --> %s[%d].", mode == 0 ? "GO" : "SET", preset);
    return control(preset + (mode == 0 ? 20 : 30));
}

int CTolvaneP2PCamera::set_img_flip(int flip)
{
    return control(flip + 10);
}

int CTolvaneP2PCamera::set_rec_state(int state)
{
    return request(Record_State_Req, bytesOf(std::uint8_t(state)), "UDTT_Session_Write()'s result[%d] is error.");
}

int CTolvaneP2PCamera::set_alarm_status(int status)
{
    return request(Alarm_Status_Req, bytesOf(std::uint8_t(status)), "UDTT_Session_Write()'s result[%d] is error.");
}

int CTolvaneP2PCamera::set_alarm_sensitivity(int value, int level)
{
    const std::int32_t body[] = {value, level};
    return request(Alarm_Sensitivity_Req, bytesOf(body), nullptr);
}

int CTolvaneP2PCamera::set_camera_osd(const char *text)
{
    const auto body = limited(text);
    return body ? request(Osd_Set_Req, *body, "Send set osd request failed") : -1;
}

int CTolvaneP2PCamera::set_alarm_notice_email(const char *address)
{
    NETSDK_LOG("set_alarm_notice_email()'s parameter is %s.", address ? address : "");
    const auto body = limited(address);
    return body ? request(Alarm_Email_Req, std::string(4, '\0').append(*body), "Send set email request failed") : -1;
}

int CTolvaneP2PCamera::process_set_alarm_notice_email_rep(std::string_view body)
{
    const std::int16_t result = readAs<std::int16_t>(body).value_or(0);
    if (result == 0) {
        NETSDK_LOG("process_set_alarm_notice_email_rep() receive failed response.");
        push_event_message(COM_AVD_EVENT_EMAIL_REFUSED);
    } else if (result == 1) {
        NETSDK_LOG("process_set_alarm_notice_email_rep() receive success response.");
        push_event_message(COM_AVD_EVENT_EMAIL_SET);
    }
    return 0;
}

int CTolvaneP2PCamera::set_wifi(const char *networkName, const char *password, int number1, int number2, int number3,
                                int number4)
{
    WifiSetRequest body{{}, {}, number1, number3, number4, number2};
    if (std::strlen(networkName) >= sizeof body.name || std::strlen(password) >= sizeof body.key)
        return -1; // a part of either is worth nothing
    setField(body.name, networkName);
    setField(body.key, password);
    return request(Wifi_Set_Req, bytesOf(body), "Send set_wifi request failed[%d].");
}

int CTolvaneP2PCamera::get_wifis()
{
    {
        std::lock_guard lock(m_wifiLock);
        m_wifiCount = -1;
    }
    return request(Wifi_List_Req, std::string(1, '\0'), "Send get wifi list request failed[%d].") == 0 ? 1 : -1;
}

int CTolvaneP2PCamera::process_get_wifi_rep(std::string_view body)
{
    const std::int32_t count = readAs<std::int32_t>(body).value_or(0);
    NETSDK_LOG("Receive Wifi count is %d.", count);
    // What follows cannot be told from the next message then.
    if (count < 0 || count > maxNetworks)
        return connectFailed();
    NETSDK_LOG("Start receiving wifi objects.......");
    std::vector<WifiNetwork> networks{std::size_t(count)};
    if (!m_commandReader.read(networks.data(), networks.size() * sizeof(WifiNetwork)))
        return -1;
    for (const WifiNetwork &network : networks)
        NETSDK_LOG("Received a wifi object[%s, %d, %d, %d, %d].", std::string(textOf(network.name)).c_str(),
                   network.quality, network.authentication, network.encryption, network.mode);
    NETSDK_LOG("Finish receiving wifi objects.......");
    std::lock_guard lock(m_wifiLock);
    m_wifiNetworks = std::move(networks);
    m_wifiCount = count;
    return 0;
}

int CTolvaneP2PCamera::get_wifidata(char *destination, int size)
{
    std::lock_guard lock(m_wifiLock);
    if (m_wifiCount < 0)
        return -1;
    const std::string json = build_wifi_json(m_wifiNetworks);
    if (size <= 0 || json.size() >= std::size_t(size)) {
        NETSDK_LOG("Wifi info json longer then iBufferSize.");
        return 0;
    }
    std::strcpy(destination, json.c_str());
    return m_wifiCount;
}

int CTolvaneP2PCamera::query_recordstatus()
{
    return request(Record_Status_Req, {}, "Send query record status failed");
}

int CTolvaneP2PCamera::process_query_recordstatus(const MessageHeader &header, std::string_view body)
{
    const auto status = readAs<RecordStatusResponse>(body);
    if (!status)
        return 0;
    const int connectionCount = std::int8_t(header.flag);
    NETSDK_LOG("Record status is %d, %d, %d, %d, %d.", status->isRecording, status->hasStorage, status->storageSize,
               header.extra, connectionCount);
    m_recordStatuses.put({R"({"record_flag":)" + std::to_string(status->isRecording) + R"(,"storage_flag":)" +
                              std::to_string(status->hasStorage) + R"(,"storage_maxsize":)" +
                              std::to_string(status->storageSize) + R"(,"alarm_flag":)" + std::to_string(header.extra) +
                              R"(,"connect_count":)" + std::to_string(connectionCount) + '}',
                          0});
    return 0;
}

// Returns the length with the zero. A text that does not fit is cut.
int CTolvaneP2PCamera::get_recordstatus(char *destination, int size)
{
    if (!destination || size <= 0)
        return 0;
    const auto status = m_recordStatuses.take();
    if (!status) {
        sleep_ms(1);
        return 0;
    }
    const std::string text = status->text.substr(0, std::size_t(size) - 1);
    std::strcpy(destination, text.c_str());
    NETSDK_LOG("Record status's content is %s.", destination);
    return int(text.size()) + 1;
}

int CTolvaneP2PCamera::modify_password(const char *newPassword)
{
    VerifyRequest body;
    if (!newPassword || std::strlen(newPassword) > sizeof body.password) {
        NETSDK_LOG("modify_password()'s parameter is error.");
        return -1;
    }
    setField(body.userName, m_userName);
    setField(body.password, newPassword);
    NETSDK_LOG("Send modify password request.");
    m_passwordResult = -1;
    if (request(Password_Modify_Req, bytesOf(body), "Send modify password request failed[%d].") != 0)
        return -1;
    NETSDK_LOG("Send modify password request success.");
    return 0;
}

int CTolvaneP2PCamera::process_modify_password_rep(std::string_view body)
{
    const bool isChanged = readAs<std::int16_t>(body).value_or(0) == 1;
    m_passwordResult = isChanged;
    push_event_message(isChanged && CameraReset() == 0 ? COM_AVD_EVENT_PASSWORD_CHANGED
                                                       : COM_AVD_EVENT_PASSWORD_REFUSED);
    return 0;
}

int CTolvaneP2PCamera::CameraReset()
{
    NETSDK_LOG("Send camera reset request.");
    if (request(Camera_Reset_Req, {}, "Send camera reset request failed[%d].") != 0)
        return -1;
    NETSDK_LOG("Send camera reset request success.");
    return 0;
}

} // namespace netsdk
