#pragma once

#include "records/SharedText.h"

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

    // These change the value above too. They return whether the database has taken it.
    bool storeCameraLimit(int limit);
    bool storeDeviceInfoStays(bool stays);
    bool storeShowsCoordinates(bool shows);

    bool readCameraLimit(int &limit) const; // false, and `limit` unchanged, when none is stored
    bool alarmsPopUp() const;
    void setAlarmsPopUp(bool popUp);

private:
    const SharedText &m_userId;
};
