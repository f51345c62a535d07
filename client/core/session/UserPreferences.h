#pragma once

#include "records/SharedText.h"

#include <Pennock/UserSwitches.h>

#include <atomic>

// The signed-in user's preferences that several pages read. The local database keeps them under the user's id; the main
// window reads them after a sign-in. Any thread may call.
class UserPreferences
{
public:
    static constexpr int defaultCameraLimit = 500;

    explicit UserPreferences(const SharedText &userId) : m_userId(userId) {}

    std::atomic<int> cameraLimit{defaultCameraLimit}; // the most that are loaded for one branch or polling task
    std::atomic<bool> deviceInfoStays{false};         // video windows show it without the mouse over them
    std::atomic<bool> showsCoordinates{false};        // ... and it includes coordinates

    bool storeCameraLimit(int limit);       // also changes the value above; false when the database has not taken it
    bool readCameraLimit(int &limit) const; // false, and `limit` unchanged, when none is stored

    // Any yes-or-no preference, as the database has it.
    bool isOn(const UserSwitch &which) const;
    bool store(const UserSwitch &which, bool isOn);

private:
    const SharedText &m_userId;
};
