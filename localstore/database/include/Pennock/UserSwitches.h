#pragma once

// A user's yes-or-no preference: the table of its own in which the database keeps it, the column beside the user's id,
// and what holds for users who have stored nothing.
struct UserSwitch
{
    const char *table;
    const char *column;
    bool isOnByDefault;
};

// A new one needs only a line here. Earlier versions know the names of the tables and columns.
namespace userswitches {

inline constexpr UserSwitch showsCoordinates{"ShowLatitudeTable", "show", true};
inline constexpr UserSwitch deviceInfoStays{"DeviceInfoStayStatusTable", "stay", false};
inline constexpr UserSwitch alarmsPopUp{"AlarmPopStatusTable", "status", true};
inline constexpr UserSwitch feedbackTipIsClosed{"FeedBackNavigationTable", "status", false};
inline constexpr UserSwitch screenshotTipIsDeclined{"ScreenshotEntranceTable", "status", false};

} // namespace userswitches
