/*
 * Shows pushed alarms one at a time in a pop-up that doesn't take the keyboard.
 * slot_SetAlarmInfo() turns the pushed fields into an alarm and puts it at the front of m_queue,
 * and m_setValues() fills the page for its type. m_currentIndex is the place of the shown alarm,
 * so whatever adds or removes alarms has to adjust it and then refresh the arrows and the count.
 * Closing an alarm or playing its recording takes it out by pointer, because its index may have
 * changed meanwhile. When the queue is empty, the pop-up hides.
 */
#include "pages/alarms/pushed/JxSuspectAlertDlg.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "devicetree/polling/RunningPlan.h"
#include "devicetree/upcalls/MainWindow.h"
#include "pages/alarms/pushed/AlarmCorner.h"
#include "pages/alarms/pushed/AlarmVideo.h"
#include "pages/alarms/pushed/CloseAllButton.h"
#include "pages/alarms/pushed/LateClicks.h"
#include "pages/faces/FacePageTools.h"
#include "restmgr/JxWebImageManager.h"
#include "restmgr/faces/JxSuspectAlertModel.h"
#include "video/VideoManager.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/pickers/FilePickers.h"

#include <Gorrin/TimeText.h>
#include <PlatformCompositor/OwnAppearance.h>
#include <PlatformCompositor/Ownership.h>
#include <Tervain/Logger.h>

#include <QGuiApplication>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QStackedWidget>
#include <QWindow>

#include <algorithm>

namespace {

using Fields = QMap<QString, QString>;

constexpr int maxQueuedAlarms = 1000;

std::shared_ptr<PushPopupMsg> readFace(const Fields &fields)
{
    auto alarm = std::make_shared<JxSuspectAlertModel>();
    alarm->orgName = fields["orgName"];
    alarm->typeName = fields["typeName"];
    alarm->picUrl = fields["picUrl"];
    alarm->suspectName = fields["suspectName"];
    alarm->healthCode = fields["healthCode"];
    // A health code takes precedence over the pushed library type: with "1" and a code it is
    // "health", with "1" alone "suspect", and with anything else "white".
    alarm->libType = !alarm->healthCode.isEmpty() ? "health" : fields["libType"] == "1" ? "suspect" : "white";
    if (alarm->libType != "white") {
        alarm->suspectPicUrl = fields["suspectPicUrl"];
        alarm->similarity = fields["similarity"].toDouble();
    }
    return alarm;
}

// Null for an unknown type.
std::shared_ptr<PushPopupMsg> readAlarm(const Fields &fields, int pushedType)
{
    std::shared_ptr<PushPopupMsg> alarm;
    switch (pushedType) {
    case PushedEbike:
    case PushedThrownObject:
        alarm = std::make_shared<PushPopupMsg>(pushedType == PushedEbike ? PushPopupMsg::EbikeInElevator
                                                                         : PushPopupMsg::ThrownObject);
        alarm->imageUrl = fields["imageUrl"];
        break;
    case PushedFamilyCare:
        alarm = std::make_shared<PushPopupMsg>(PushPopupMsg::FamilyCare);
        alarm->extraText = fields["period"];
        alarm->orgName = fields["orgName"];
        break;
    case PushedFace:
        alarm = readFace(fields);
        break;
    default:
        return nullptr;
    }
    // These fields are common to all types. A missing or unreadable time becomes 0.
    alarm->time = fields["eventTime"].toLongLong();
    alarm->macId = fields["macId"];
    alarm->macName = fields["macName"];
    return alarm;
}

void loadImage(const QString &url, QLabel *label, Qt::AspectRatioMode mode = Qt::IgnoreAspectRatio)
{
    JxWebImageManager::showWebImageAsync(url, label, mode, true);
}

// Keeps menus open while it exists. Qt closes them before it shows a dialog, even one that doesn't take the keyboard,
// and the click that was meant for a menu hits what lies below.
class MenuKeeper : public QObject
{
public:
    // Installed on the application, it sees the events of all its objects. No window can close
    // while it exists, so its life should span no more than the call that needs it.
    MenuKeeper() { qApp->installEventFilter(this); }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() != QEvent::Close)
            return false;
        // Returning true only keeps the event from its receiver. A close event starts out
        // accepted, so the window would still close if it weren't ignored.
        event->ignore();
        return true;
    }
};

} // namespace

// It doesn't take the keyboard: the next key of somebody who is typing would press one of its buttons. Window managers
// put such a window below the active one unless it stays on top.
JxSuspectAlertDlg::JxSuspectAlertDlg(QWidget *parent)
    : QDialog(parent, Qt::Dialog | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint)
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_QuitOnClose, false); // it may be the last window while the main window is hidden
    createForm();
    updateArrows();
    connect(&m_shown, &ShownAlarm::signalShowNewest, this, &JxSuspectAlertDlg::showNewest);
    connect(QvCore::Instance(), &QvCore::signalmove_event, this, &JxSuspectAlertDlg::followMainWindow);
}

void JxSuspectAlertDlg::slot_SetAlarmInfo(QMap<QString, QString> mpParams, int nType)
{
    // An alarm that arrives while pop-ups are turned off, or without a login, is dropped and not
    // shown later.
    if (!QvDataCore::Instance()->IsUserLogin() || !QvDataCore::Instance()->QueryAlarmPopStatus())
        return;
    const std::shared_ptr<PushPopupMsg> alarm = readAlarm(mpParams, nType);
    if (!alarm)
        return;

    m_sound.play();
    enqueue(alarm);
    // The new alarm has moved the shown one back by one: the second of three, index 1, is now
    // index 2 of four. If it was the last of a full queue, enqueue() has dropped it, the first
    // condition fails, and the newest is shown instead. The same happens with the first alarm in
    // an empty queue.
    if (m_currentIndex + 1 < m_queue.size() && m_shown.staysForNow()) {
        ++m_currentIndex;
        updateArrows();
    } else {
        showNewest();
    }
    Log::info("JxSuspectAlertDlg::slot_SetAlarmInfo", "JxSuspectAlertDlg: deviceId:{}, alarmType:{}, time:{}",
              mpParams["macId"].toStdString(), nType, mpParams["eventTime"].toStdString());
    popUp();
}

void JxSuspectAlertDlg::popUp()
{
    // Some desktops minimise it together with a wall in full screen. It is hidden and shown anew, since restoring it
    // would bring back the wall, too, and take the keyboard.
    if (isMinimized()) {
        hide();
        setWindowState(windowState() & ~Qt::WindowMinimized);
    }
    // The geometry is compared with the whole desktop, so a pop-up that lies across two screens
    // still counts as seen and stays where it is.
    const bool isWhollySeen = isVisible() && screen()->availableVirtualGeometry().contains(geometry());
    if (!isWhollySeen) // it may have been dragged over the edge
        move(m_corner = alarmCorner::aiAlarmPosition());
    {
        const MenuKeeper keeper;
        show();
    }
    if (QWindow *dialog = QGuiApplication::modalWindow())
        dialog->raise(); // some window managers put the new window above it
}

// To another screen, or when its screen changes. Otherwise it stays where the operator has dragged it.
void JxSuspectAlertDlg::followMainWindow()
{
    // The comparison is with the corner used last, not with the present position; otherwise each
    // move of the main window would undo a drag by the operator.
    const QPoint corner = alarmCorner::aiAlarmPosition();
    if (isHidden() || corner == m_corner)
        return;
    // At its new place the pop-up may come up under the mouse, so the time before clicks count
    // starts again.
    m_shown.restart();
    move(m_corner = corner);
}

void JxSuspectAlertDlg::showNewest()
{
    m_setValues(0);
    m_shown.restart();
}

void JxSuspectAlertDlg::enqueue(std::shared_ptr<PushPopupMsg> alarm)
{
    m_queue.prepend(alarm);
    // The button needs one note for each alarm put in front, since it takes its count of unseen
    // alarms as an index into this queue.
    ui.closeAll->noteNewAlarm();
    if (m_queue.size() > maxQueuedAlarms)
        m_queue.removeLast();
}

// For an alarm whose recording was not seen. The pop-up goes on showing the next one: an operator who goes through
// several alarms would otherwise get the same two in turn.
void JxSuspectAlertDlg::putBack(const std::shared_ptr<PushPopupMsg> &alarm)
{
    if (!QvDataCore::Instance()->QueryAlarmPopStatus())
        return;
    // The queue is searched for the first alarm that is older. Among times 50, 30 and 10, one of
    // 40 goes to index 1; if none is older, it goes to the end.
    const auto isOlder = [&](const auto &other) { return other->time < alarm->time; };
    const auto place = std::find_if(m_queue.begin(), m_queue.end(), isOlder);
    // The index is taken before the insertion, after which the iterator is no longer valid.
    const int index = int(place - m_queue.begin());
    m_queue.insert(place, alarm);
    // The queue was empty, so the pop-up has been hidden and has to be filled and shown again.
    if (m_queue.size() == 1) {
        showNewest();
        popUp();
        return;
    }
    // Adds 1 if the alarm went in at or before the shown one, which keeps the same alarm on
    // display. With index 1 shown, an insertion at 1 makes it 2, and one at 2 leaves it.
    m_currentIndex += index <= m_currentIndex;
    updateArrows();
}

void JxSuspectAlertDlg::remove(const std::shared_ptr<PushPopupMsg> &alarm)
{
    // The alarm may have gone already, by a push that overfilled the queue or by closing all. A
    // null pointer from an empty queue isn't found either.
    const int index = m_queue.indexOf(alarm);
    if (index < 0)
        return;
    m_queue.removeAt(index);
    if (m_queue.isEmpty())
        return leave();
    // Only when the shown alarm goes does another take its place under the mouse, and then a
    // second click must not close that one as well.
    if (index == m_currentIndex)
        m_shown.restart();
    // With index 2 shown, removing index 0 makes it 1, still the same alarm. If the shown one
    // goes, the next older moves up to its index; after the last of three, the limit gives index
    // 1.
    const int shown = index < m_currentIndex ? m_currentIndex - 1 : m_currentIndex;
    m_setValues(qMin(shown, m_queue.size() - 1));
}

void JxSuspectAlertDlg::closeAll(int firstSeen)
{
    m_sound.stop();
    // With five alarms and firstSeen 2, indexes 2 to 4 go, and the two that have only just arrived
    // stay.
    m_queue.erase(m_queue.begin() + firstSeen, m_queue.end());
    if (m_queue.isEmpty())
        return leave();
    showNewest();
}

// After the last alarm.
void JxSuspectAlertDlg::leave()
{
    lateClicks::expectAt(this);
    hide();
    forgetAlerts();
}

void JxSuspectAlertDlg::forgetAlerts()
{
    m_queue.clear();
    m_currentIndex = 0;
    clearImages();
    for (QLabel *label : {ui.titleLbl, ui.timeLbl, ui.addressLbl, ui.similarTypeLbl, ui.similarLbl, ui.leftHealthName})
        label->clear();
    // With an empty queue this clears the page number, disables both arrows and hides the button
    // for closing all.
    updateArrows();
}

void JxSuspectAlertDlg::clearImages()
{
    for (QLabel *label : {ui.leftImg, ui.rightImg, ui.sceneImg, ui.strangerImg, ui.leftHealthImg, ui.rightHealthImg})
        JxWebImageManager::clearWebImage(label);
}

void JxSuspectAlertDlg::m_setValues(int index)
{
    // An index out of range leaves the page and m_currentIndex as they are.
    if (index < 0 || index >= m_queue.size())
        return;
    m_currentIndex = index;
    const std::shared_ptr<PushPopupMsg> alarm = m_queue[index];
    if (!alarm)
        return;

    // The new pictures load asynchronously. Until they arrive, the page could otherwise show those
    // of the alarm before.
    clearImages();
    switch (alarm->type) {
    case PushPopupMsg::Face:
        // The cast relies on readFace() making each face alarm as a JxSuspectAlertModel. A plain
        // PushPopupMsg of that type would break it.
        showFace(static_cast<const JxSuspectAlertModel &>(*alarm));
        break;
    case PushPopupMsg::ThrownObject:
    case PushPopupMsg::EbikeInElevator:
        showPage(ScenePage, alarm->type == PushPopupMsg::ThrownObject ? tr("high altitude parabolic alarm")
                                                                      : tr("violations found"));
        showSighting(alarm->time, alarm->macName);
        loadImage(alarm->imageUrl, ui.sceneImg);
        break;
    case PushPopupMsg::FamilyCare:
        showPage(FamilyCarePage, tr("family care alarm"));
        ui.timeCaption->setText(tr("*Nursing time period:"));
        ui.timeLbl->setText(alarm->extraText);
        ui.addressCaption->setText(tr("*capture device:"));
        ui.addressLbl->setText(faces::placeText(alarm->orgName, alarm->macName));
        break;
    }
    updateArrows();
}

void JxSuspectAlertDlg::showFace(const JxSuspectAlertModel &alarm)
{
    showSighting(alarm.time, faces::placeText(alarm.orgName, alarm.macName));
    if (alarm.libType == "white") {
        showPage(StrangerPage, tr("suspected strangers found"));
        loadImage(alarm.picUrl, ui.strangerImg, Qt::KeepAspectRatio);
    } else if (alarm.libType == "health") {
        showPage(HealthCodePage, tr("health code abnormal alarm"));
        ui.leftHealthName->setText(alarm.suspectName);
        loadImage(alarm.picUrl, ui.leftHealthImg);
        loadImage(alarm.suspectPicUrl, ui.rightHealthImg);
    } else {
        showPage(ComparisonPage, tr("suspected person found"));
        ui.similarTypeLbl->setText(alarm.typeName);
        ui.similarLbl->setText(faces::wholePercentText(alarm.similarity));
        loadImage(alarm.picUrl, ui.leftImg);
        loadImage(alarm.suspectPicUrl, ui.rightImg);
    }
}

void JxSuspectAlertDlg::showPage(Page page, const QString &title)
{
    ui.pages->setCurrentIndex(page);
    ui.titleLbl->setText(title);
}

void JxSuspectAlertDlg::showSighting(qint64 time, const QString &device)
{
    // The captions are set each time, because family care alarms use the same labels for a time
    // period and a device.
    ui.timeCaption->setText(tr("*last occurrence:"));
    ui.timeLbl->setText(Gorrin::timeText(time));
    ui.addressCaption->setText(tr("*recent capture device:"));
    ui.addressLbl->setText(device);
}

void JxSuspectAlertDlg::updateArrows()
{
    // The index counts from 0 and the text from 1, so index 0 of three reads 1/3. This has to run
    // after each change of the queue or the index, as the button gets its count here, too.
    ui.pageLbl->setText(m_queue.isEmpty() ? "" : QString("%1/%2").arg(m_currentIndex + 1).arg(m_queue.size()));
    ui.left->setEnabled(m_currentIndex > 0);
    ui.right->setEnabled(m_currentIndex < m_queue.size() - 1);
    ui.closeAll->setAlarmCount(m_queue.size());
}

void JxSuspectAlertDlg::m_didClickedLeftBtn()
{
    m_shown.prolong();
    // Left leads to newer alarms, since index 0 is the newest.
    if (m_currentIndex > 0)
        m_setValues(m_currentIndex - 1);
}

void JxSuspectAlertDlg::m_didClickedRightBtn()
{
    m_shown.prolong();
    if (m_currentIndex < m_queue.size() - 1)
        m_setValues(m_currentIndex + 1);
}

void JxSuspectAlertDlg::m_didClickedPlaybackBtn()
{
    // The shared pointer keeps the alarm alive while the steps below wait, even if it is dropped
    // from the queue meanwhile.
    const std::shared_ptr<PushPopupMsg> alarm = m_queue.value(m_currentIndex);
    if (!alarm || !m_shown.isSeen())
        return;
    m_sound.stop();
    cancelFileDialogs();
    // slotClose() cancels these requests. The guard is therefore asked again after each step that
    // can wait for the operator or for data, before anything else is done for this click.
    const RequestGuard guard(this, m_playbackRequests);
    emit QvCore::Instance()->signalShowApplication();
    const QString question = tr("The poll task is in process,are you sure to stop current task to switch menu ?");
    if (!stopRunningPlan(tr("Warn"), question, this) || !guard.isWanted())
        return;

    constexpr int byMacAddress = -1;
    // The operator may choose something else for the wall meanwhile.
    const RequestGuard wallGuard(this, VideoManager::Instance()->playbackRequests());
    RunTaskWithLoading(tr("getting data..."), this, [macId = alarm->macId] {
        QvDataCore::Instance()->RequestCameraInfoBySerialNos(macId, {}, byMacAddress);
    });
    if (!guard.isWanted() || !wallGuard.isWanted())
        return;
    // When the recording has not been seen, the alarm returns to its place by time. The function
    // holds its own pointer to the alarm, which may have left the queue by then.
    const auto finish = [=](bool isSeen) {
        if (!isSeen)
            putBack(alarm);
    };
    // If the recording can't be shown, the alarm stays in the queue. If the pop-up was closed
    // meanwhile, the queue has been emptied and there is nothing to take out.
    if (showRecording(alarm->macId, alarm->time, this, finish) && guard.isWanted())
        remove(alarm);
}

void JxSuspectAlertDlg::slotCloseBtn()
{
    // A click that comes too soon after the alarm appeared was probably meant for the one before,
    // and is ignored.
    if (!m_shown.isSeen())
        return;
    m_sound.stop();
    remove(m_queue.value(m_currentIndex));
}

void JxSuspectAlertDlg::slotClose()
{
    m_sound.stop();
    // Stops a playback that is still waiting for an answer or for camera data: its guard is no
    // longer wanted when it goes on.
    m_playbackRequests.cancel();
    faces::hideWindowsOf(this);
    hide();
    forgetAlerts();
}

// While a modal dialog is open, the pop-up cannot be clicked, and above all windows it could hide that dialog. It then
// stays just above the window that the dialog belongs to.
void JxSuspectAlertDlg::makeWayFor(const QWindow *dialog)
{
    QWindow *const popup = windowHandle();
    // The owner is noted before the early return, because event() puts it back after every dialog,
    // even one for which nothing was changed here.
    m_formerOwner = popup->transientParent();
    // A dialog of the pop-up itself is left alone.
    if (!dialog || popup->isAncestorOf(dialog))
        return;
    popup->setFlag(Qt::WindowStaysOnTopHint, false);
    QWindow *covered = dialog->transientParent();
    // A dialog without a parent window is taken to belong to the main window.
    if (!covered && mainwindow::widget())
        covered = mainwindow::widget()->windowHandle();
    compositor::setOwner(popup, covered);
}

bool JxSuspectAlertDlg::event(QEvent *event)
{
    if (event->type() == QEvent::WindowBlocked) {
        makeWayFor(QGuiApplication::modalWindow());
    } else if (event->type() == QEvent::WindowUnblocked) {
        // Undoes makeWayFor() once no modal dialog blocks the pop-up: it stays on top again and
        // gets back its former owner.
        windowHandle()->setFlag(Qt::WindowStaysOnTopHint);
        compositor::setOwner(windowHandle(), m_formerOwner);
    } else if (event->type() == QEvent::WinIdChange && internalWinId()) {
        // Qt also sends this event when the native window goes away. The id is then 0, and there
        // is no window to set up.
        compositor::letAppearByItself(windowHandle());
    }
    // QDialog still gets every event; the steps above only add to its handling.
    return QDialog::event(event);
}
