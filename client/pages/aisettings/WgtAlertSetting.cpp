/*
 * Runs the parts of the alert page that both ways of storage share: the switch, the save buttons,
 * the reset and the voice list. usesDocument chooses the writing function for a save, which runs
 * inside request. A status of 0 is success, another number a failure, and no status means that
 * there is no outcome to show. After a successful save of the period or the linkage, finishSave
 * reads the settings back from the camera. The voice list arrives in the background, so
 * m_storedVoiceUrl keeps the stored choice until the list can show it.
 */
#include "pages/aisettings/WgtAlertSetting.h"

#include "core/QvDataCore.h"
#include "pages/aisettings/common/ZoneCanvas.h"
#include "pages/aisettings/common/ZoneJson.h"
#include "records/DeviceInfo.h"
#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <QAbstractButton>
#include <QButtonGroup>
#include <QComboBox>
#include <QSpinBox>
#include <QTimeEdit>

namespace {

Drawing wholePicture()
{
    return {Zones{QPolygon({{0, 0}, {deviceRange, 0}, {deviceRange, deviceRange}, {0, deviceRange}})}};
}

// Nothing when the list could not be loaded. A service that refuses it has no voices for this camera.
std::optional<QJsonArray> fetchVoices(const QString &deviceId)
{
    QJsonObject response;
    const int status = JxNetManager::Instance()->getVoiceList(deviceId, &response);
    // The service's own code counts only if the call itself returned 0. An empty array and nothing
    // are different results: voiceToSave goes on with the first and gives up on the second.
    if (!isResponse(status != 0 ? status : GetJsonInt(response, "code")))
        return {};
    return GetJsonArray(response, "data");
}

QString urlOf(const QJsonObject &voice)
{
    // With "a.mp3" and 7 this gives "a.mp3?voiceId=7". The same text is saved and later looked up
    // in m_voiceUrls, so another format would no longer match the stored voices.
    return GetJsonString(voice, "voiceUrl") + "?voiceId=" + QString::number(GetJsonInt(voice, "voiceId"));
}

} // namespace

void WgtAlertSetting::setRegionText(const std::string &text)
{
    m_areas = {regionFromText(QString::fromStdString(text))};
}

void WgtAlertSetting::slotAlertSettingOpen(bool isCheck)
{
    const std::optional<int> status = request([&] { return switchAlertSettings(isCheck); });
    if (!status)
        return;
    // The reload may fail, so the page shows the outcome by itself.
    if (status != 0) {
        // The change was not made, so the switch goes back to the opposite of what was asked for.
        showSwitch(!isCheck);
        ShowToast(ToastError, tr("Switch failed"), this);
    } else if (device()->getType() != DEVICE_FACTORY_OWN) {
        // On the own family these tabs depend on what the camera supports, as setAlertSetting
        // shows them, and not on the switch.
        showLinkageTabs(isCheck);
    }
    updateCurrentDeviceInfo();
}

void WgtAlertSetting::slotTimeSettingSave()
{
    // saveAlertSettings calls request itself, while the document variant has to be wrapped. The
    // argument true marks the period as the operator's choice, so it is sent even without days.
    finishSave(usesDocument() ? request([this] { return saveJxAlertSettings(true); }) : saveAlertSettings(true));
}

void WgtAlertSetting::slotAlarmSettingSave()
{
    if (usesDocument()) {
        // A period without days, which the operator has not chosen, could silence the alert.
        const bool withPeriod = m_hasStoredPeriod || m_pWeekGroup->checkedButton();
        return finishSave(request([&] { return saveJxAlertSettings(withPeriod); }));
    }
    const RequestGuard guard(this);
    // Copied before the save, because afterwards the page may belong to another camera or be gone.
    const std::string id = m_strDeviceId;
    const std::optional<int> status = saveAlertSettings(false);
    if (!status && guard.isWanted())
        reportFormerCamera(id); // its volume can't be sent any more
    // The volume is an attribute of its own and is sent only once the alarm is stored. Either
    // failure ends up as the one status that finishSave shows.
    finishSave(status == 0 ? request([this] { return saveVolumeValue(); }) : status);
}

void WgtAlertSetting::slotBtnSaveArea()
{
    canvas()->checkSize(usesDocument() ? "WgtAlertSetting::SaveJxArea" : "WgtAlertSetting::SaveLarrowArea");
    Zones areas;
    for (const DrawnShape &area : canvas()->zones(AnyZone)) {
        // A single unsuitable area stops the save before anything is sent.
        if (!area.isQuadrilateralInside()) {
            warnOfAreaOutOfRange();
            return;
        }
        areas.append(area.corners);
    }
    const std::optional<int> status =
        request([&] { return usesDocument() ? SaveJxArea(areas) : SaveLarrowArea(areas); });
    if (!status)
        return;
    // Returning here keeps m_areas as stored, and ensures that first() below has an element.
    if (status == 0 && areas.isEmpty() && !usesDocument()) {
        warnOfUndeletedArea();
        return;
    }
    showSaveResult(status == 0);
    if (status != 0)
        return;
    m_areas = areas;
    if (!usesDocument())
        emit signalRegionSaved(regionToText(areas.first()).toStdString());
}

void WgtAlertSetting::slotChangeVoiceValue(int value)
{
    m_volume->setToolTip(QString::number(value));
}

void WgtAlertSetting::resetSettings()
{
    m_areas.clear();
    m_hasStoredPeriod = false;
    m_storedAlarm.clear();
    showLinkageTabs(true);
    showPeriod({8, 0}, {17, 0});
    for (QAbstractButton *day : m_pWeekGroup->buttons())
        day->setChecked(false);
    m_repeatCount->setValue(m_repeatCount->minimum());
    m_flashDuration->setValue(m_flashDuration->minimum());
    m_volume->setValue(30);
    m_volume->setEnabled(true);
    // A list still on its way belongs to the former settings and must not fill the box cleared
    // here.
    m_voiceRequests.cancel();
    m_voice->clear();
    // This blank entry has no address in m_voiceUrls, so voiceToSave falls back to the stored
    // voice while it is selected.
    m_voice->addItem({});
    m_voiceUrls.clear();
    m_storedVoiceUrl.clear();
}

Drawing WgtAlertSetting::storedDrawing() const
{
    // value(0) gives an empty polygon if there is no area, so a missing area and one with fewer
    // than three corners both become the whole picture.
    return m_areas.value(0).size() < 3 ? wholePicture() : Drawing{m_areas};
}

// For saving. The switch and the reload use the document for every family but the own one.
bool WgtAlertSetting::usesDocument() const
{
    return device()->getType() == DEVICE_FACTORY_JX;
}

// Attributes hold whole points in time, although only the time of day matters.
void WgtAlertSetting::showPeriod(QTime start, QTime end)
{
    const QDate date(2000, 1, 1);
    m_start->setDateTime({date, start});
    m_end->setDateTime({date, end});
}

void WgtAlertSetting::showLinkageTabs(bool visible)
{
    tab(PeriodTab)->setHidden(!visible);
    tab(LinkageTab)->setHidden(!visible);
}

void WgtAlertSetting::resetAlertArea()
{
    canvas()->setDrawing(wholePicture());
}

void WgtAlertSetting::finishSave(std::optional<int> status)
{
    if (!status)
        return;
    showSaveResult(status == 0);
    if (status == 0)
        updateCurrentDeviceInfo();
}

void WgtAlertSetting::updateCurrentDeviceInfo()
{
    if (device()->getType() == DEVICE_FACTORY_OWN)
        reloadAttributes();
    else
        reloadDocument();
}

int WgtAlertSetting::switchAlertSettings(bool on)
{
    return device()->getType() == DEVICE_FACTORY_OWN ? saveSwitchAttribute(on) : saveJxSwitch(on);
}

// Until the list is there, or without it, a save sends the stored voice back.
void WgtAlertSetting::loadVoiceList()
{
    // An empty map means that no list has been shown yet. A list that came back empty is therefore
    // requested again at the next reload.
    if (!m_voiceUrls.isEmpty())
        return;
    // The id is captured by value, so the background task doesn't read it from the page. The page
    // is touched only in the delivered part, under the guard.
    runInBackground([this, id = deviceId(), guard = RequestGuard(this, m_voiceRequests)] {
        if (const std::optional<QJsonArray> voices = fetchVoices(id))
            QvDataCore::Instance()->Deliver(guard, [=] { showVoices(*voices); });
    });
}

void WgtAlertSetting::showVoices(const QJsonArray &voices)
{
    m_voice->clear();
    for (const QJsonValue entry : voices) {
        const QJsonObject voice = entry.toObject();
        // count() is the index that the next item will get, so the address must be entered before
        // the item is added.
        m_voiceUrls[m_voice->count()] = urlOf(voice);
        m_voice->addItem(GetJsonString(voice, "voiceName"));
    }
    selectVoice(m_storedVoiceUrl);
}

void WgtAlertSetting::selectVoice(const QString &url)
{
    m_storedVoiceUrl = url;
    // With addresses A at 0 and B at 1, B selects 1 and an empty address selects 0. An unknown C
    // gives -1: nothing is selected, and voiceToSave sends C back.
    m_voice->setCurrentIndex(m_voiceUrls.key(url, url.isEmpty() ? 0 : -1));
}

std::optional<QString> WgtAlertSetting::voiceToSave()
{
    // An index without an address, such as -1 or the blank entry, yields the stored voice.
    const QString chosen = m_voiceUrls.value(m_voice->currentIndex(), m_storedVoiceUrl);
    if (!chosen.isEmpty() || !m_voiceUrls.isEmpty())
        return chosen;
    // Made without the page, which may be gone after the wait. From the end of the wait on, only
    // local variables may be used.
    const RequestGuard sameUser;
    std::optional<QJsonArray> voices;
    RunTaskInside(tr("getting setting info."), this, [&, id = deviceId()] { voices = fetchVoices(id); });
    if (!sameUser.isWanted() || !voices)
        return {};
    // An empty list is no failure: the save goes on with an empty address.
    return !voices->isEmpty() ? urlOf(voices->first().toObject()) : QString();
}
