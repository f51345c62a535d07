#include "pages/devicesettings/SettingsLoad.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/transport/MessageJson.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "pages/aisettings/WgtAlertSetting.h"
#include "pages/aisettings/WgtBrightKitchen.h"
#include "pages/aisettings/WgtCloudBrightKitchen.h"
#include "pages/aisettings/WgtDetectInfo.h"
#include "pages/aisettings/WgtEbikeSetting.h"
#include "pages/aisettings/common/ZoneJson.h"
#include "pages/devicesettings/ConfigDocument.h"
#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/devicesettings/WgtSettingsMain.h"
#include "pages/devicesettings/osd/StoredOsdTexts.h"
#include "pages/devicesettings/osd/WgtOsdSetting.h"
#include "pages/devicesettings/storage/WgtStorageSetting.h"
#include "records/DeviceMgr.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/tools/Background.h"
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

SettingsLoad::SettingsLoad(const SettingsForm &form, const std::string &deviceId, std::string deviceToken,
                           RequestGuard guard)
    : ui(form)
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
    MgrPcSetting::Instance()->GetCameraDetail();
    if (const QString token = m_record->getToken(); !token.isEmpty())
        m_deviceToken = token.toStdString();
    if (m_guard.isWanted())
        m_haveAbilitiesFailed = !QvCore::Instance()->getDeviceAbilities(QString::fromStdString(m_deviceId));
    if (!m_guard.isWanted() || m_record->getType() != DEVICE_FACTORY_OWN || m_record->isSouth)
        return;
    iot::api::DeviceListByUserIdReq request;
    request.set_deviceid(m_deviceId);
    request.set_token(m_deviceToken);
    m_hasListFailed = CRestApiInterface::Instance()->DeviceListByUserId(request, *m_deviceList) != 0;
}

void SettingsLoad::fillPages()
{
    ui.wgt_DetectInfo->setOsdTextsLoaded(false);
    if (m_record->isSouth || !loadCloudKitchen())
        return;
    if (m_hasListFailed) // it tells which pages the camera has
        return reportFailure();
    if (m_haveAbilitiesFailed) // only the pages that the camera had before are offered
        reportFailure();
    if (!m_deviceList->devicelist().empty())
        loadOwnTexts() && loadOwnAlert() && loadOwnThrownObjects() && loadOwnEbikes() && loadOwnCard();
    else if (m_record->getType() == DEVICE_FACTORY_JX)
        loadDocumentKitchen() && loadDocumentTexts() && loadDocumentAlert() && loadDocumentEbikes();
}

void SettingsLoad::reportFailure()
{
    if (!std::exchange(m_hasReportedFailure, true))
        ShowToast(ToastError, WgtSettingsMain::tr("Some settings could not be loaded. Please open them again later"),
                  ui.window, 4);
}

void SettingsLoad::offer(SettingsPage page)
{
    ui.stgWgt_Main->widget(page)->setEnabled(false);
    ui.wgtButtonSwitch->setButtonVisible(true, page);
}

// Hands an offered page to the operator, if it has been loaded. Returns whether the load goes on.
bool SettingsLoad::release(SettingsPage page, bool isLoaded)
{
    // The operator may have picked the page while it was still empty.
    if (m_guard.isWanted() && ui.stgWgt_Main->currentIndex() == page)
        ui.showPage(page);
    if (!m_guard.isWanted())
        return false;
    ui.stgWgt_Main->widget(page)->setEnabled(isLoaded);
    return true;
}

bool SettingsLoad::loadCloudKitchen()
{
    if (!m_record->hasSceneIntelligenceOrder)
        return true;
    offer(CloudKitchenPage);
    if (ui.wgt_CloudBrightKitchen->loadCloudConfig() != 0 && m_guard.isWanted()) {
        ShowToast(ToastError, WgtSettingsMain::tr("Cloud sunshine kitchen pull configuration failed"), ui.window, 4);
        Log::error(function, "{} WgtSettingsMain cloud config interface returns none null", 115);
    }
    return release(CloudKitchenPage); // after a failure the page itself refuses to save
}

// The texts are needed without the privilege too: the thrown-object page sends them along with its floor labels.
bool SettingsLoad::loadOwnTexts()
{
    if (!m_deviceList->devicelist(0).supportvalues().supportcustomosd()) {
        ui.wgt_DetectInfo->setOsdTextsLoaded(true);
        return true;
    }
    if (mayEditTexts())
        offer(OsdPage);

    iot::api::DeviceListByUserIdReq request;
    request.set_deviceid(m_deviceId);
    request.set_token(m_deviceToken);
    if (const char *const productKey = qv::GetPkByDeviceId(m_deviceId.c_str()))
        request.set_oemcode(productKey);
    iot::api::DeviceListByUserIdResp reply;
    int status = -1;
    waitForBackground([&] { status = CRestApiInterface::Instance()->DeviceListByUserId(request, reply); });
    if (!m_guard.isWanted())
        return false;

    if (status != 0)
        Log::error(function, "{} ServiceDeviceDeviceList fail,status:{}", 154, status);
    const bool isLoaded = status == 0 && !reply.devicelist().empty();
    if (isLoaded)
        QvDataCore::Instance()->setOsdTextMap(readOsdTexts(reply.devicelist(0).settingvalues().customosd()));
    else
        reportFailure();
    ui.wgt_DetectInfo->setOsdTextsLoaded(isLoaded);
    ui.wgt_OsdSetting->refreshOsdText();
    return release(OsdPage, isLoaded);
}

bool SettingsLoad::loadOwnAlert()
{
    if (!m_deviceList->devicelist(0).supportvalues().supportregionintrusion())
        return true;
    offer(AlertPage);
    ui.wgt_AlertSetting->setAlertSetting(*m_deviceList, true);
    return release(AlertPage);
}

bool SettingsLoad::loadOwnThrownObjects()
{
    const iot::api::SupportValues &support = m_deviceList->devicelist(0).supportvalues();
    const iot::api::SettingValues &values = m_deviceList->devicelist(0).settingvalues();
    if (!support.supportdetectregion())
        return true;
    offer(ThrownObjectPage);
    WgtDetectInfo *const page = ui.wgt_DetectInfo;
    page->setSwitchOn(values.detectstatus()); // may send the status
    if (!m_guard.isWanted())
        return false;
    page->setSensitivityLevel(support.supportdetectprecision() ? values.detectprecision() : -1);
    page->setConfidence(support.supportdetectconfidence() ? values.detectconfidence() : -1);
    page->setDetectSetting(values.detectdata());
    return release(ThrownObjectPage);
}

bool SettingsLoad::loadOwnEbikes()
{
    const iot::api::SupportValues &support = m_deviceList->devicelist(0).supportvalues();
    const iot::api::SettingValues &values = m_deviceList->devicelist(0).settingvalues();
    if (!support.supportebikedetectalarm())
        return true;
    offer(EbikePage);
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
    return release(EbikePage);
}

// The last one, since the camera itself is asked about its card, and may take long to respond.
bool SettingsLoad::loadOwnCard()
{
    if (m_deviceList->devicelist(0).supportvalues().sdcard() != "1")
        return true;
    offer(StoragePage);
    std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings;
    bool isLoaded = false;
    waitForBackground([&] { isLoaded = MgrPcSetting::Instance()->GetCurrentSetting(settings); });
    if (!m_guard.isWanted())
        return false;
    if (isLoaded)
        ui.wgt_StorageSetting->setDeviceSetting(settings);
    else
        reportFailure();
    return release(StoragePage, isLoaded);
}

std::optional<ConfigDocument> SettingsLoad::fetchDocumentFor(SettingsPage page)
{
    offer(page);
    const ConfigDocument document = ConfigDocument::fetch(QString::fromStdString(m_deviceId));
    if (!m_guard.isWanted())
        return std::nullopt;
    if (!document.isFetched())
        reportFailure();
    return document;
}

bool SettingsLoad::loadDocumentKitchen()
{
    const KitchenAbility ability = m_record->getKitchenAbility();
    if (!ability.kitchenDetection)
        return true;
    WgtBrightKitchen *const page = ui.wgt_BrightKitchen;
    page->setAbility(ability.captureModeList, ability.clothesColorList, ability.alarmZone);
    const auto document = fetchDocumentFor(KitchenPage);
    if (!document)
        return false;
    const KitchenSection kitchen = document->kitchen();
    page->setSwitchOn(kitchen.on);
    page->setKitchenConfig(kitchen.sensitivity, kitchen.maskOn, kitchen.capOn, kitchen.clothesOn, kitchen.clothesColor,
                           ability.clothesColorList, kitchen.zones);
    return release(KitchenPage, document->isFetched());
}

bool SettingsLoad::loadDocumentTexts()
{
    if (!m_record->osdTextSupported || !mayEditTexts())
        return true;
    const auto document = fetchDocumentFor(OsdPage);
    if (!document)
        return false;
    const QJsonArray texts = document->osdTexts();
    if (document->data().isEmpty())
        Log::info(function, "ShowSetting osdSetObj empty");
    else if (reachesChannel(*document) && texts.isEmpty())
        Log::info(function, "ShowSetting osdTextArray empty");

    QvDataCore::Instance()->setOsdTextMap(readOsdTexts(texts));
    ui.wgt_OsdSetting->refreshOsdText();
    return release(OsdPage, document->isFetched());
}

bool SettingsLoad::loadDocumentAlert()
{
    if (!m_record->alertAreaSupported)
        return true;
    const auto document = fetchDocumentFor(AlertPage);
    if (!document)
        return false;
    if (const auto alertArea = document->alertArea())
        ui.wgt_AlertSetting->setJxAlertSetting(*alertArea, true);
    return release(AlertPage, document->isFetched());
}

bool SettingsLoad::loadDocumentEbikes()
{
    if (!m_record->ebikeDetection)
        return true;
    const auto document = fetchDocumentFor(EbikePage);
    if (!document)
        return false;
    const auto section = !document->data().isEmpty() && reachesChannel(*document) ? document->ebikes() : std::nullopt;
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
    return release(EbikePage, document->isFetched());
}
