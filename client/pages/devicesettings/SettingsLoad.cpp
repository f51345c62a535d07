#include "pages/devicesettings/SettingsLoad.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/transport/MessageJson.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/devices/DeviceToken.h"
#include "core/devices/StoredOsdTexts.h"
#include "pages/aisettings/WgtAlertSetting.h"
#include "pages/aisettings/WgtBrightKitchen.h"
#include "pages/aisettings/WgtCloudBrightKitchen.h"
#include "pages/aisettings/WgtDetectInfo.h"
#include "pages/aisettings/WgtEbikeSetting.h"
#include "pages/aisettings/common/ZoneJson.h"
#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/devicesettings/WgtSettingsMain.h"
#include "pages/devicesettings/osd/WgtOsdSetting.h"
#include "pages/devicesettings/storage/WgtStorageSetting.h"
#include "records/DeviceMgr.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/DeviceCompletion.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"
#include "widgets/notices/CommonUi.h"

#include <Tervain/Logger.h>

#include <QStackedWidget>

namespace {

const char function[] = "WgtSettingsMain::ShowSetting";

// What the e-bike page offers, and which vehicles are being detected.
struct EbikeFlags
{
    bool offersRegion = true;
    bool offersSensitivity = true;
    bool offersEbikes = true;
    bool offersBikes = true;
    bool detectsEbikes = false;
    bool detectsBikes = false;
    bool offersDefencePlan = true;

    quint64 bits() const
    {
        return offersRegion | offersSensitivity << 1 | offersEbikes << 2 | offersBikes << 3 | detectsEbikes << 4 |
               detectsBikes << 5 | offersDefencePlan << 6;
    }
};

bool mayEditTexts()
{
    return JxPermissionsManager::Instance()->osdPrivilege != 0;
}

// Logs which level of the document is empty.
bool reachesChannel(const ConfigDocument &document)
{
    if (document.channel().isEmpty())
        Log::info(function, "ShowSetting {} empty", document.channels().isEmpty() ? "channelsObj" : "cIndexObj");
    return !document.channel().isEmpty();
}

} // namespace

SettingsLoad::SettingsLoad(const SettingsForm &form, PageSigns &signs, const std::string &deviceId,
                           std::string deviceToken, RequestGuard guard)
    : ui(form)
    , m_signs(signs)
    , m_deviceId(deviceId)
    , m_deviceToken(std::move(deviceToken))
    , m_guard(std::move(guard))
    , m_record(DeviceMgr::Instance()->GetDevice(QString::fromStdString(deviceId)))
    , m_deviceList(std::make_unique<iot::api::DeviceListByUserIdResp>())
{
}

SettingsLoad::~SettingsLoad() = default;

void SettingsLoad::fetchBasics()
{
    const QString id = QString::fromStdString(m_deviceId);
    const bool isOwn = m_record->getType() == DEVICE_FACTORY_OWN && !m_record->isSouth;
    bool isListMissing = isOwn;
    const auto fetchList = [&] {
        if (std::exchange(isListMissing, false))
            fetchDeviceList();
        return true;
    };

    // Else the details bring it.
    const bool isTokenKnown = !m_record->getToken().isEmpty() && !productKey().empty();
    std::vector<std::function<bool()>> requests;
    if (isTokenKnown)
        requests.push_back(fetchList);
    requests.push_back([&] {
        MgrPcSetting::Instance()->GetCameraDetail([&] { isTokenKnown || fetchList(); });
        return true;
    });
    requests.push_back([&] {
        m_haveAbilitiesFailed = !QvCore::Instance()->getDeviceAbilities(id);
        return true;
    });
    if (m_record->getType() == DEVICE_FACTORY_JX && !m_record->isSouth)
        requests.push_back([&] { return m_document = ConfigDocument::fetch(id), true; });
    requestSideBySide(m_guard, requests);
    if (m_guard.isWanted())
        fetchList(); // with the former token, if the details have failed

    if (const QString token = m_record->getToken(); !token.isEmpty())
        m_deviceToken = token.toStdString();
}

std::string SettingsLoad::productKey() const
{
    const char *const key = qv::GetPkByDeviceId(m_deviceId.c_str());
    return key ? key : "";
}

void SettingsLoad::fetchDeviceList()
{
    iot::api::DeviceListByUserIdReq request;
    request.set_deviceid(m_deviceId);
    if (const std::string key = productKey(); !key.empty())
        request.set_oemcode(key);
    std::string token = m_record->getToken().isEmpty() ? m_deviceToken : m_record->getToken().toStdString();
    const auto send = [&] {
        request.set_token(token);
        m_deviceList->Clear();
        return CRestApiInterface::Instance()->DeviceListByUserId(request, *m_deviceList);
    };
    m_hasListFailed = sendWithValidToken(m_deviceId, token, send) != 0;
}

void SettingsLoad::fillPages()
{
    if (m_record->isSouth)
        return;
    if (m_record->hasSceneIntelligenceOrder)
        loadCloudKitchen();
    if (m_hasListFailed || m_haveAbilitiesFailed) // then only the pages are offered that the camera had before
        reportFailure();
    if (!m_hasListFailed && !m_deviceList->devicelist().empty()) {
        showOwnTexts();
        showOwnAlert();
        showOwnThrownObjects();
        showOwnEbikes();
        loadCard();
    } else if (m_document) {
        showDocumentKitchen();
        showDocumentTexts();
        showDocumentAlert();
        showDocumentEbikes();
    }
    if (!m_requests.empty())
        waitForBackground([this] { requestSideBySide(m_guard, m_requests); });
}

void SettingsLoad::offer(SettingsPage page, bool isLoaded)
{
    ui.wgtButtonSwitch->setButtonVisible(true, page);
    ui.stgWgt_Main->widget(page)->setEnabled(isLoaded);
    if (!isLoaded)
        reportFailure();
}

void SettingsLoad::offerLater(SettingsPage page, std::function<std::function<bool()>()> fetch)
{
    QWidget *const widget = ui.stgWgt_Main->widget(page);
    widget->resize(ui.stgWgt_Main->size()); // or it would have its size, and the sign its place, only when it is shown
    widget->setEnabled(false);
    ui.wgtButtonSwitch->setButtonVisible(true, page);
    m_signs[page] = std::make_unique<LoadingSign>(WgtSettingsMain::tr("getting setting info."), widget);
    m_requests.push_back([this, page, fetch, self = QPointer<SettingsLoad>(this)] {
        QvDataCore::Instance()->Deliver(m_guard, [self, page, fill = fetch()] {
            if (!self) // the application quits
                return;
            self->m_signs.erase(page);
            self->offer(page, fill());
            if (self->ui.stgWgt_Main->currentIndex() == page) // picked while it was still empty
                self->ui.showPage(page);
        });
        return true;
    });
}

void SettingsLoad::reportFailure()
{
    if (!std::exchange(m_hasReportedFailure, true))
        ShowToast(ToastError, WgtSettingsMain::tr("Some settings could not be loaded. Please open them again later"),
                  ui.window, 4);
}

void SettingsLoad::loadCloudKitchen()
{
    offerLater(CloudKitchenPage, [this] {
        QJsonObject config;
        const QString serialNo = completeSerialNo(QString::fromStdString(m_deviceId));
        const int status = JxNetManager::Instance()->getCloudBrightKitchenConfig(serialNo, &config);
        return [this, status, config] {
            ui.wgt_CloudBrightKitchen->showCloudConfig(status == 0 ? std::optional(config) : std::nullopt);
            if (status != 0) {
                ShowToast(ToastError, WgtSettingsMain::tr("Cloud sunshine kitchen pull configuration failed"),
                          ui.window, 4);
                Log::error(function, "{} WgtSettingsMain cloud config interface returns none null", 115);
            }
            return true; // after a failure the page itself refuses to save
        };
    });
}

// The camera itself is asked about its card, and may take long to respond.
void SettingsLoad::loadCard()
{
    if (m_deviceList->devicelist(0).supportvalues().sdcard() != "1")
        return;
    offerLater(StoragePage, [this] {
        std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings;
        const bool isLoaded = MgrPcSetting::Instance()->GetCurrentSetting(settings);
        return [this, settings, isLoaded] {
            if (isLoaded)
                ui.wgt_StorageSetting->setDeviceSetting(settings);
            return isLoaded;
        };
    });
}

// Also without the privilege: the floor labels of the thrown-object page are among the texts.
void SettingsLoad::showOwnTexts()
{
    const iot::api::DeviceListItem &device = m_deviceList->devicelist(0);
    if (!device.supportvalues().supportcustomosd())
        return;
    QvDataCore::Instance()->setOsdTextMap(readOsdTexts(device.settingvalues().customosd()));
    ui.wgt_OsdSetting->refreshOsdText();
    if (mayEditTexts())
        offer(OsdPage);
}

void SettingsLoad::showOwnAlert()
{
    if (!m_deviceList->devicelist(0).supportvalues().supportregionintrusion())
        return;
    ui.wgt_AlertSetting->setAlertSetting(*m_deviceList, true);
    offer(AlertPage);
}
void SettingsLoad::showOwnThrownObjects()
{
    const iot::api::SupportValues &support = m_deviceList->devicelist(0).supportvalues();
    const iot::api::SettingValues &values = m_deviceList->devicelist(0).settingvalues();
    if (!support.supportdetectregion())
        return;
    WgtDetectInfo *const page = ui.wgt_DetectInfo;
    page->setSwitchOn(values.detectstatus());
    page->setSensitivityLevel(support.supportdetectprecision() ? values.detectprecision() : -1);
    page->setConfidence(support.supportdetectconfidence() ? values.detectconfidence() : -1);
    page->setDetectSetting(values.detectdata());
    offer(ThrownObjectPage);
}

void SettingsLoad::showOwnEbikes()
{
    const iot::api::SupportValues &support = m_deviceList->devicelist(0).supportvalues();
    const iot::api::SettingValues &values = m_deviceList->devicelist(0).settingvalues();
    if (!support.supportebikedetectalarm())
        return;
    WgtEbikeSetting *const page = ui.wgt_EbikeSetting;

    EbikeFlags flags;
    flags.offersRegion = support.supportregionintrusion();
    flags.offersSensitivity = support.supportebikedetectprecision();
    flags.offersBikes = support.supportbikedetectalarm();
    flags.detectsEbikes = values.laddercontroleventtrigger() & 1;
    flags.detectsBikes = values.laddercontroleventtrigger() & 2;
    flags.offersDefencePlan = support.supportdefensealarm();

    if (flags.offersRegion) {
        const std::string region = ProtoToJson(values.regionintrusionarea(), false);
        page->setConfigText(region);
        Log::info(function, "WgtSettingsMain[ebike] regionintrusionarea[{}]", region);
    }
    if (flags.offersSensitivity) {
        page->setSensitivity(values.ebikedetectprecision());
        Log::info(function, "WgtSettingsMain[ebike] ebikedetectprecision[{}]", values.ebikedetectprecision());
    }
    if (flags.offersDefencePlan)
        page->SetDefensealarm(ProtoToJson(values.defensealarm(), false));
    Log::info(function, "WgtSettingsMain[ebike] bRegionEnable[{}]", flags.offersRegion);
    Log::info(function, "WgtSettingsMain[ebike] bEbikePrecisionEnable[{}]", flags.offersSensitivity);
    page->setAbilityFlags(flags.bits());
    page->showDeviceName();
    offer(EbikePage);
}

void SettingsLoad::showDocumentKitchen()
{
    const KitchenAbility ability = m_record->getKitchenAbility();
    if (!ability.kitchenDetection)
        return;
    WgtBrightKitchen *const page = ui.wgt_BrightKitchen;
    page->setAbility(ability.captureModeList, ability.clothesColorList, ability.alarmZone);
    const KitchenSection kitchen = m_document->kitchen();
    page->setSwitchOn(kitchen.on);
    page->setKitchenConfig(kitchen.sensitivity, kitchen.maskOn, kitchen.capOn, kitchen.clothesOn, kitchen.clothesColor,
                           ability.clothesColorList, kitchen.zones);
    offer(KitchenPage, m_document->isFetched());
}

void SettingsLoad::showDocumentTexts()
{
    if (!m_record->osdTextSupported || !mayEditTexts())
        return;
    const QJsonArray texts = m_document->osdTexts();
    if (m_document->data().isEmpty())
        Log::info(function, "ShowSetting osdSetObj empty");
    else if (reachesChannel(*m_document) && texts.isEmpty())
        Log::info(function, "ShowSetting osdTextArray empty");

    QvDataCore::Instance()->setOsdTextMap(readOsdTexts(texts));
    ui.wgt_OsdSetting->refreshOsdText();
    offer(OsdPage, m_document->isFetched());
}

void SettingsLoad::showDocumentAlert()
{
    if (!m_record->alertAreaSupported)
        return;
    if (const auto alertArea = m_document->alertArea())
        ui.wgt_AlertSetting->setJxAlertSetting(*alertArea, true);
    offer(AlertPage, m_document->isFetched());
}

void SettingsLoad::showDocumentEbikes()
{
    if (!m_record->ebikeDetection)
        return;
    const bool hasChannel = !m_document->data().isEmpty() && reachesChannel(*m_document);
    const auto section = hasChannel ? m_document->ebikes() : std::nullopt;
    WgtEbikeSetting *const page = ui.wgt_EbikeSetting;
    // The page offers nothing without flags, so a camera that has never been set up gets them too.
    EbikeFlags flags;
    flags.offersEbikes = m_record->ebikeDetection;
    flags.offersBikes = m_record->bikeDetection;
    flags.detectsEbikes = section && section->modes.contains("electromobile");
    flags.detectsBikes = section && section->modes.contains("bike");
    page->setAbilityFlags(flags.bits());
    if (section) {
        page->setZones(zonesFromJson(section->zones));
        page->setSensitivity(section->sensitivity);
        page->SetDefensealarm({});
    }
    page->showDeviceName();
    offer(EbikePage, m_document->isFetched());
}
