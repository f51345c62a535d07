#pragma once

#include <QString>

#include <cstdint>
#include <map>

// The icons of short tips: success and error.
inline const std::map<std::int32_t, QString> g_tipIcons{
    {0, ":/UICommon/Assert/Image/ico_tip_suc.png"},
    {1, ":/UICommon/Assert/Image/ico_tip_err.png"},
};

// The icons of message boxes: success, warning and error.
inline const std::map<std::int32_t, QString> g_messageIcons{
    {0, ":/UICommon/Assert/Image/ico_msg_suc.png"},
    {1, ":/UICommon/Assert/Image/ico_msg_warn.png"},
    {2, ":/UICommon/Assert/Image/ico_msg_err.png"},
};
