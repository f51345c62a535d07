/*
 * Runs the shared behaviour of the detection pages: changing cameras, drawing the picture, moving
 * the switch and waiting for requests. Requests and questions handle events while they wait, so
 * the page can be deleted or given another camera in the middle of a method. Each wait therefore
 * notes the camera id beforehand and compares it afterwards, and checks a guard before touching
 * members. request() builds on load(), and the two switch functions build on request().
 */
#include "pages/aisettings/common/DetectionPage.h"

#include "core/QvDataCore.h"
#include "core/devices/SettingsSaves.h"
#include "core/managers/MgrDevThumbnail.h"
#include "pages/aisettings/common/ZoneCanvas.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "widgets/controls/SwitchButton.h"
#include "widgets/notices/CommonUi.h"

#include <QScopedValueRollback>

namespace {

constexpr int announcedFunctionType = 2;

} // namespace

void DetectionPage::setDevice(const std::string &deviceId, const std::string &deviceToken)
{
    m_strDeviceToken = deviceToken;
    // The token is taken over even for the same camera, but its unsaved shapes and settings stay.
    if (deviceId == m_strDeviceId)
        return;
    m_strDeviceId = deviceId;
    // A save still running belongs to the former camera and must not keep refreshPicture() from
    // drawing the new one's stored shapes.
    m_isSaving = false;
    m_canvas->reset();
    showSwitch(false);
    showTab(0);
    resetSettings();
}

void DetectionPage::refreshPicture()
{
    // All canvases share the tool, and another page may have left it armed.
    m_canvas->setDrawShape(Fennick::ShapeSelect);
    m_awaitsSnapshot = true;
    QvDataCore::Instance()->GetMgrDevThumbnail()->RequestThumbnail(deviceId());
    // Fetched before the snapshot is replaced. During a save the canvas holds newer shapes than
    // the stored settings, so those are kept.
    const Drawing drawing = m_isSaving ? m_canvas->drawing() : storedDrawing();
    m_canvas->setSnapshot(device()->getThumbnail());
    m_canvas->setDrawing(drawing);
    updateShade();
}

void DetectionPage::OnChangedStatus(bool on)
{
    updateShade();
    emit signalSwitchShown(on);
    // The shade and the signal follow every change, but only a move by the operator may send a
    // request. Without this check, showing a loaded state would save it again.
    if (!m_bIgnoreSwitchSignal)
        switchFunction(on);
}

QSharedPointer<DeviceInfo> DetectionPage::device() const
{
    return DeviceMgr::Instance()->GetDevice(deviceId());
}

bool DetectionPage::isSwitchOn() const
{
    return m_switch && m_switch->isChecked();
}

void DetectionPage::showSwitch(bool on)
{
    // Restores the previous value on leaving, so nested calls keep ignoring the signal until the
    // outermost one ends.
    const QScopedValueRollback<bool> ignore(m_bIgnoreSwitchSignal, true);
    if (m_switch)
        m_switch->setChecked(on);
}

std::optional<int> DetectionPage::load(const std::function<int()> &send)
{
    const QPointer<DetectionPage> self(this);
    const RequestGuard guard(this);
    const std::string id = m_strDeviceId;
    setWaiting(+1);
    const int status = send();
    // The count must go down even if the camera has changed, or the controls would stay disabled
    // for the next one. Only a deleted page is left alone.
    if (self)
        setWaiting(-1);
    // The guard comes first: m_strDeviceId may be read only while the page exists.
    if (!guard.isWanted() || id != m_strDeviceId)
        return {};
    return status;
}

std::optional<int> DetectionPage::request(const std::function<int()> &send)
{
    const QPointer<DetectionPage> self(this);
    const RequestGuard guard(this);
    const std::string id = m_strDeviceId;
    const auto save = settingsSaves::begin(deviceId());
    // Keeps the status that load() withholds when the camera has changed. A save for camera A that
    // fails with 5 while B is shown yields an empty status but a result of 5, and is reported
    // under A's name.
    int result = 0;
    m_isSaving = true;
    const std::optional<int> status = load([&] { return result = send(); });
    // After a change of camera the flag belongs to the new one, which may be saving by now.
    if (self && id == m_strDeviceId)
        m_isSaving = false;
    if (!status && result != 0 && guard.isWanted())
        reportFormerCamera(id);
    return status;
}

bool DetectionPage::requestSwitch(bool on, const std::function<int()> &send)
{
    const std::optional<int> status = request(send);
    if (!status)
        return false;
    // Set after a success too, because a refresh during the wait may have put the old stored state
    // back.
    showSwitch(status == 0 ? on : !on);
    if (status != 0)
        ShowToast(ToastError, tr("Switch failed. Please try again later"), this);
    return status == 0;
}

bool DetectionPage::requestAnnouncedSwitch(bool on, const QString &macId, const std::function<int()> &send)
{
    // Uses only its captured arguments and no page members, so the platform is still told if the
    // page has moved on to another camera.
    return requestSwitch(on, [&] {
        const RequestGuard sameUser;
        const int status = send();
        if (status == 0 && sameUser.isWanted()) {
            JxNetManager::Instance()->notifyAiFunctionSwitch(macId, JxHttpData::Instance()->m_phone, on,
                                                             announcedFunctionType);
        }
        return status;
    });
}

bool DetectionPage::confirm(const QString &question)
{
    const RequestGuard guard(this);
    const std::string id = m_strDeviceId;
    return ShowMessageBox(MessageWarning, tr("Tips"), question, this) == MessageConfirmed && guard.isWanted() &&
           id == m_strDeviceId;
}

bool DetectionPage::removeZonesToRedraw(ZoneType type)
{
    Fennick::DrawScene *scene = m_canvas->getScene();
    scene->setSelected(false);
    if (scene->getAllDetectItems(type).isEmpty())
        return true;
    if (!confirm(tr("There is currently a detection area. Do you want to redraw it?")))
        return false;
    // Done after the question, since the scene may have changed while it was open. The items are
    // fetched again for the same reason.
    Fennick::DrawTool::finishUnfinished(); // it may be of another type, which stays
    m_canvas->removeEach(scene->getAllDetectItems(type));
    return true;
}

void DetectionPage::deleteSelection()
{
    Fennick::DrawScene *scene = m_canvas->getScene();
    if (scene->selectedItems().isEmpty() || !confirm(tr("Are you sure to delete the selected area?")))
        return;
    Fennick::DrawTool::dropUnfinished();
    m_canvas->removeEach(scene->selectedItems());
}

void DetectionPage::showSaveResult(bool saved)
{
    if (saved)
        ShowToast(ToastDone, tr("successfully to save"), this);
    else
        ShowToast(ToastError, tr("Failed to save. Please try again later"), this);
}

void DetectionPage::reportFormerCamera(const std::string &deviceId)
{
    const QString name = DeviceMgr::Instance()->GetDevice(QString::fromStdString(deviceId))->getDeviceName();
    ShowToast(ToastError, name + ": " + tr("Failed to save. Please try again later"), this);
}

void DetectionPage::warnOfAreaOutOfRange()
{
    ShowToast(ToastWarning, tr("Failed to save. The picture area is out of range, please edit again"), this);
}

void DetectionPage::warnOfZonesBeyondPicture()
{
    ShowToast(ToastWarning, tr("Some detection areas are beyond the picture, please redraw"), this);
}

void DetectionPage::warnOfUndeletedArea()
{
    ShowToast(ToastWarning, tr("The detection area cannot be deleted and stays on the device"), this);
}

void DetectionPage::setWaiting(int change)
{
    // Counts overlapping requests: with two running, the end of the first leaves 1 and the
    // controls stay disabled until the second brings it to 0.
    m_pendingRequests += change;
    for (QWidget *control : qAsConst(m_lockedByRequests)) {
        if (QWidget *focused = control->focusWidget())
            focused->clearFocus(); // or it would jump into the next field
        control->setEnabled(m_pendingRequests == 0);
    }
}

// The stored snapshot may be weeks old, and the camera have been moved since. But showing another one ends the
// operator's selection and undo history.
void DetectionPage::showNewSnapshot(const QString &id)
{
    if (id != deviceId() || !isVisible())
        return;
    // Only the first snapshot after a refresh counts as awaited, and the flag is used up even if
    // that one is not shown. A hidden page returns earlier and goes on waiting.
    const bool isAwaited = std::exchange(m_awaitsSnapshot, false);
    const bool isEditing = m_canvas->canUndo() || !m_canvas->getScene()->selectedItems().isEmpty();
    // An armed drawing tool blocks any new snapshot. Otherwise an empty canvas takes whichever
    // arrives, while one that has a snapshot takes only an awaited one, and only if nothing is
    // selected or can be undone.
    if (Fennick::DrawTool::c_drawShape != Fennick::ShapeSelect ||
        (m_canvas->hasSnapshot() && (!isAwaited || isEditing)))
        return;
    const Drawing drawing = m_canvas->drawing();
    m_canvas->setSnapshot(device()->getThumbnail());
    m_canvas->setDrawing(drawing);
}
