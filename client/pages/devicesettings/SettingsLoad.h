#pragma once

#include "pages/devicesettings/SettingsForm.h"
#include "restmgr/RequestGuard.h"

#include <QSharedPointer>

#include <memory>
#include <optional>
#include <string>

class ConfigDocument;
class DeviceInfo;
namespace iot::api {
class DeviceListByUserIdResp;
}

// One load of a camera's settings into the window's pages; it decides which pages the camera gets. Own cameras are read
// from their entry in the device list, those of the second family from their configuration document.
//
// A page is disabled until it holds the camera's values, since a save would overwrite them with defaults.
class SettingsLoad
{
public:
    // The form is not touched once `guard` is no longer wanted.
    SettingsLoad(const SettingsForm &form, const std::string &deviceId, std::string deviceToken, RequestGuard guard);
    ~SettingsLoad();

    // Details, token, abilities and the device-list entry. Blocks; for a worker thread.
    void fetchBasics();
    const std::string &deviceToken() const { return m_deviceToken; }

    // Makes the remaining requests on the GUI thread.
    void fillPages();

private:
    // Each step returns whether the load goes on.
    bool loadCloudKitchen();

    bool loadOwnTexts();
    bool loadOwnAlert();
    bool loadOwnThrownObjects();
    bool loadOwnEbikes();
    bool loadOwnCard();

    bool loadDocumentKitchen();
    bool loadDocumentTexts();
    bool loadDocumentAlert();
    bool loadDocumentEbikes();

    // Offers the page and fetches the document for it. Nothing when the load has been cancelled.
    std::optional<ConfigDocument> fetchDocumentFor(SettingsPage page);
    void reportFailure(); // once
    void offer(SettingsPage page);
    bool release(SettingsPage page, bool isLoaded = true);

    const SettingsForm &ui;
    const std::string m_deviceId;
    std::string m_deviceToken;
    const RequestGuard m_guard;
    const QSharedPointer<DeviceInfo> m_record;
    const std::unique_ptr<iot::api::DeviceListByUserIdResp> m_deviceList;
    bool m_hasListFailed = false;
    bool m_haveAbilitiesFailed = false;
    bool m_hasReportedFailure = false;
};
