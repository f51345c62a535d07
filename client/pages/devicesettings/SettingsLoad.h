#pragma once

#include "pages/devicesettings/ConfigDocument.h"
#include "pages/devicesettings/SettingsForm.h"
#include "restmgr/RequestGuard.h"
#include "widgets/frames/RunWithLoading.h"

#include <QObject>
#include <QSharedPointer>

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class DeviceInfo;
namespace iot::api {
class DeviceListByUserIdResp;
}

// Of the pages that still load.
using PageSigns = std::map<SettingsPage, std::unique_ptr<LoadingSign>>;

// One load of a camera's settings into the window's pages; it decides which pages the camera gets. Own cameras are read
// from their entry in the device list, those of the second family from their configuration document.
//
// A page is disabled until it holds the camera's values, since a save would overwrite them with defaults.
class SettingsLoad : public QObject
{
public:
    // The form and the signs are not touched once `guard` is no longer wanted.
    SettingsLoad(const SettingsForm &form, PageSigns &signs, const std::string &deviceId, std::string deviceToken,
                 RequestGuard guard);
    ~SettingsLoad() override;

    // What tells which pages there are, and fills most of them. Blocks; for a worker thread.
    void fetchBasics();
    const std::string &deviceToken() const { return m_deviceToken; }

    // Offers the pages, and handles events until those are filled that need more requests.
    void fillPages();

private:
    std::string productKey() const; // empty when it is not known yet
    void fetchDeviceList();

    void loadCloudKitchen();
    void loadCard();

    void showOwnTexts();
    void showOwnAlert();
    void showOwnThrownObjects();
    void showOwnEbikes();

    void showDocumentKitchen();
    void showDocumentTexts();
    void showDocumentAlert();
    void showDocumentEbikes();

    // A page that could not be loaded is disabled.
    void offer(SettingsPage page, bool isLoaded = true);

    // The page gets its values later: `fetch` runs on a worker thread, side by side with that of other pages. What it
    // returns fills the page, and says whether that holds the camera's values now.
    void offerLater(SettingsPage page, std::function<std::function<bool()>()> fetch);

    void reportFailure(); // once

    const SettingsForm &ui;
    PageSigns &m_signs;
    const std::string m_deviceId;
    std::string m_deviceToken;
    const RequestGuard m_guard;
    const QSharedPointer<DeviceInfo> m_record;
    const std::unique_ptr<iot::api::DeviceListByUserIdResp> m_deviceList;
    std::optional<ConfigDocument> m_document;
    std::vector<std::function<bool()>> m_requests; // of offerLater()
    bool m_hasListFailed = false;
    bool m_haveAbilitiesFailed = false;
    bool m_hasReportedFailure = false;
};
