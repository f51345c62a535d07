#pragma once

#include <QString>

#include <functional>
#include <memory>

class RequestGuard;

// Changes of cameras' settings that are under way. Settings that are loaded meanwhile would be the former ones, which
// the next save would write back. Any thread may use it.
namespace settingsSaves {

// The change lasts until the last copy of the result is gone. Settings that are stored elsewhere, such as those for
// offline alarms, have something in front of the id.
std::shared_ptr<void> begin(const QString &deviceId);

// Calls `load` at once or, while that camera's settings are being changed, later on the GUI thread, unless `guard` has
// ended by then.
void loadAfter(const QString &deviceId, const RequestGuard &guard, const std::function<void()> &load);

} // namespace settingsSaves
