/*
 * Slides a small window into a corner of the screen for waiting alarms and takes the operator to
 * what an alarm is about. The store's model of waiting alarms drives it: its row signals decide
 * whether to show an alarm, update the count or slide away. Going to an alarm begins with visit()
 * and ends with open() for a fire alarm, remove() once the video was seen, or waitAgain(). Guards
 * made before the view check and the camera request tell afterwards whether to go on.
 */
#include "pages/alarms/pushed/CPopMsgTipsDlg.h"

#include "core/QvCore.h"
#include "core/managers/CameraItems.h"
#include "core/requests/CameraLookup.h"
#include "pages/alarms/pushed/AlarmCorner.h"
#include "pages/alarms/pushed/AlarmMapper.h"
#include "pages/alarms/pushed/AlarmPager.h"
#include "pages/alarms/pushed/AlarmVideo.h"
#include "pages/alarms/pushed/BlockedVeil.h"
#include "pages/alarms/pushed/CloseAllButton.h"
#include "pages/alarms/pushed/FireAlarmInfos.h"
#include "pages/alarms/pushed/LateClicks.h"
#include "pages/alarms/pushed/RollLineEdit.h"
#include "records/DeviceMgr.h"
#include "records/ModelDeviceInfo.h"
#include "restmgr/RequestGuard.h"
#include "video/VideoManager.h"
#include "video/layouts/ScreenSplitMgr.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/frames/Translucency.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/pickers/FilePickers.h"
#include "widgets/video/FullScreenWindow.h"

#include <QApplication>
#include <QLabel>
#include <QPushButton>
#include <QWindow>

namespace {

constexpr int slideMs = 100;

constexpr auto styles = R"(
QFrame#frame { background: white; border: 1px solid #d9e0eb; border-radius: 4px; }
QLabel#m_pLabelIcon { image: url(:/Orvane/Assets/Image/icon_prompt.png); }
QLabel#m_pLabelTitle { font-size: 16px; font-weight: bold; color: #36414c; }
QLineEdit { background: transparent; border: none; font-size: 16px; color: #36414d; }
QLineEdit#deviceName { font-weight: 600; }
QPushButton#m_pBtnClose { border: none; image: url(:/Orvane/Assets/Image/close.png); }
QPushButton#m_pBtnEnter {
    background: #26A5FF; border: 1px solid #26A5FF; border-radius: 6px; padding: 0 14px; color: white; font-size: 14px;
}
QPushButton#pBtn_CloseAll {
    background: white; border: 1px solid #d0d9e4; border-radius: 6px; padding: 0 10px; color: #36414c; font-size: 14px;
}
QPushButton#pBtn_CloseAll:hover { border-color: #26A5FF; color: #26A5FF; })";

// Unlike copyCameraItem() this keeps the labels and the state of a sensor, which nobody refreshes afterwards.
void registerCamera(const ModelDeviceInfo &camera)
{
    // showCamera() calls this before showLiveView(), which is told nothing of the camera but its
    // mac and a name, so the record has to be filled by then.
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(camera.mac);
    device->name = camera.cameraName;
    device->starId = camera.starId;
    device->cameraId = camera.cameraId;
    device->setShareId(camera.shareId.toUtf8());
    device->shareStatus = camera.shareStatus;
    device->orgId = camera.orgId;
    device->branchId = camera.branchId;
    device->virtualUserId = camera.virtualUserId;
    device->attachment = camera.attachment;
    device->setCloudId(camera.cloudId.toUtf8());
    device->esdId = camera.esdId;
    device->type = camera.type;
    copyCoordinates(camera, {}, *device);
}

// Qt gives an open menu all clicks at its place, also those on a window that has appeared above it.
void keepMenusInFront()
{
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (window->isVisible() && window->windowType() == Qt::Popup)
            window->raise();
    }
    // The loop raises the menus in no particular order, so the innermost one has to be put on top
    // once more.
    if (QWidget *innermost = QApplication::activePopupWidget())
        innermost->raise();
}

} // namespace

// Window managers hide tool windows while another program is active, so it bypasses them.
CPopMsgTipsDlg::CPopMsgTipsDlg(QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint | Qt::BypassWindowManagerHint)
    , m_mapper(new AlarmMapper(FireAlarmInfos::Instance()->waitingAlarms(), this))
    , m_pager(new AlarmPager(this))
    , m_closeAll(new CloseAllButton(this))
{
    setObjectName("CPopMsgTipsDlg");
    setAttribute(Qt::WA_ShowWithoutActivating);
    makeTranslucent(this);
    setStyleSheet(styles);
    setFixedSize(alarmCorner::deviceAlarmSize);

    m_pager->previous->setObjectName("m_pBtnTabLeft");
    m_pager->next->setObjectName("m_pBtnTabRight");
    auto *middle = form::row(nullptr, 20);
    middle->addWidget(m_pager->previous);
    middle->addLayout(createFields(), 1);
    middle->addWidget(m_pager->next);

    auto *enter = form::named<QPushButton>("m_pBtnEnter", tr("前往查看"));
    enter->setMinimumSize(90, 32);
    m_closeAll->setFixedHeight(32);

    QFrame *frame = form::panel(this, "frame", 8);
    addFrameShadow(frame, 5);
    auto *column = form::column(frame, 10, {16, 16, 16, 16});
    column->addLayout(createHeader(m_pager->count));
    column->addLayout(middle, 1);
    column->addLayout(m_closeAll->rowBeside(enter));
    new BlockedVeil(frame);

    m_slide.setDuration(slideMs);
    // A slide up ends here too, so the flag decides. After hiding, it stays set until the next
    // slideUp().
    connect(&m_slide, &QPropertyAnimation::finished, this, [this] {
        if (m_isClosing)
            hide();
    });
    connect(enter, &QPushButton::clicked, this, &CPopMsgTipsDlg::goToAlarm);
    connect(m_closeAll, &CloseAllButton::signalCloseAll, this, &CPopMsgTipsDlg::closeAll);
    connect(m_pager->previous, &QPushButton::clicked, m_mapper, &QDataWidgetMapper::toPrevious);
    connect(m_pager->next, &QPushButton::clicked, m_mapper, &QDataWidgetMapper::toNext);
    for (const QPushButton *arrow : {m_pager->previous, m_pager->next})
        connect(arrow, &QPushButton::clicked, &m_shown, &ShownAlarm::prolong);
    connect(m_mapper, &QDataWidgetMapper::currentIndexChanged, this, &CPopMsgTipsDlg::showCount);
    // While the pop-up is up, an alarm put back by finishVisit() changes just the count, and so
    // does a new one if the shown alarm should stay for now. Otherwise the new row is shown. Once
    // the window has begun to slide away, m_isClosing leads to showAlarm() even for a returning
    // alarm, which brings the window up again.
    connect(m_mapper->model(), &QAbstractItemModel::rowsInserted, this, [this](const QModelIndex &, int first) {
        if (m_isReturning && isVisible() && !m_isClosing)
            return showCount();
        m_closeAll->noteNewAlarm();
        if (!m_isClosing && m_shown.staysForNow())
            showCount();
        else
            showAlarm(first);
    });
    connect(&m_shown, &ShownAlarm::signalShowNewest, this, [this] {
        if (m_mapper->model()->rowCount() > 0)
            showAlarm(0);
    });
    connect(m_mapper->model(), &QAbstractItemModel::rowsRemoved, this,
            [this](const QModelIndex &, int first) { onAlarmRemoved(first); });
    const QvCore *core = QvCore::Instance();
    connect(core, &QvCore::signalLogout, this, &QWidget::close);
    connect(core, &QvCore::signalmove_event, this, &CPopMsgTipsDlg::followMainWindow);
}

QLayout *CPopMsgTipsDlg::createHeader(QLabel *count)
{
    constexpr int sideWidth = 90; // of the count and of the close button's side, which centres the title
    count->setFixedWidth(sideWidth);
    auto *icon = form::named<QLabel>("m_pLabelIcon");
    icon->setFixedSize(16, 16);
    auto *closeButton = form::named<CloseButton>("m_pBtnClose");
    closeButton->setFixedSize(20, 20);
    connect(closeButton, &QPushButton::clicked, this, &CPopMsgTipsDlg::closeAlarm);

    auto *row = form::row(nullptr, 6);
    row->addWidget(count);
    row->addStretch();
    row->addWidget(icon);
    row->addWidget(form::named<QLabel>("m_pLabelTitle", tr("告警提示")));
    row->addStretch();
    row->addSpacing(sideWidth - closeButton->width());
    row->addWidget(closeButton);
    return row;
}

QLayout *CPopMsgTipsDlg::createFields()
{
    auto *fields = form::column(nullptr, 10);
    const auto add = [&](QLineEdit *field, FireAlarmInfos::Column column) {
        field->setReadOnly(true);
        field->setAlignment(Qt::AlignCenter);
        fields->addWidget(field);
        m_mapper->addMapping(field, column);
    };
    fields->addStretch();
    add(form::named<QLineEdit>("alarmTime"), FireAlarmInfos::TimeTextColumn);
    add(form::named<RollLineEdit>("deviceName"), FireAlarmInfos::NameColumn);
    add(form::named<RollLineEdit>("alarmContent"), FireAlarmInfos::ContentColumn);
    fields->addStretch();
    return fields;
}

// Just below the visible area.
QPoint CPopMsgTipsDlg::parkedPosition() const
{
    return alarmCorner::deviceAlarmPosition() + QPoint(0, height());
}

// Starts from wherever the window is, so a reversal halfway runs back without a jump. Stopping an
// unfinished slide does not emit finished, so an interrupted slide down hides nothing.
void CPopMsgTipsDlg::slideTo(const QPoint &position)
{
    m_slide.stop();
    m_slide.setStartValue(pos());
    m_slide.setEndValue(position);
    m_slide.start();
}

void CPopMsgTipsDlg::slideUp()
{
    m_isClosing = false;
    if (isHidden())
        move(parkedPosition());
    slideTo(alarmCorner::deviceAlarmPosition());
    if (isHidden()) {
        // windowHandle() is null until the native window exists, and the transient parent has to
        // be gone before show().
        winId();                                     // creates the window
        windowHandle()->setTransientParent(nullptr); // some desktops hide it together with a minimised owner
    }
    show();
    keepMenusInFront();
}

void CPopMsgTipsDlg::slideDown()
{
    m_isClosing = true;
    lateClicks::expectAt(this);
    slideTo(parkedPosition());
}

// To another screen, or when its screen changes.
void CPopMsgTipsDlg::followMainWindow()
{
    // Compares the slide's target, not the present position, so a slide already heading for the
    // right corner is left alone. A hidden or closing pop-up is skipped, as slideUp() asks for the
    // corner afresh.
    if (isVisible() && !m_isClosing && m_slide.endValue() != alarmCorner::deviceAlarmPosition()) {
        m_shown.restart();
        slideUp();
    }
}

void CPopMsgTipsDlg::slotSetAlarmInfos(QJsonObject obj)
{
    m_sound.play();
    // The window is not touched here: when a row joins the waiting alarms, the rowsInserted
    // handler decides what to show.
    FireAlarmInfos::Instance()->setAlarmInfos(obj);
}

// The mapper's currentIndexChanged updates the count and the arrows. Restarting m_shown makes the
// buttons that test isSeen() wait for this alarm, so a click meant for the former one has no
// effect.
void CPopMsgTipsDlg::showAlarm(int index)
{
    m_mapper->setCurrentIndex(index);
    m_shown.restart();
    if (isHidden() || m_isClosing)
        slideUp();
}

// Runs after the removal, so the count is the new one, and the mapper's index is negative if the
// shown alarm has gone. Its neighbour is shown then: of three alarms, removing row 0 shows the new
// row 0, while removing row 2 gives min(2, 1) = 1, the last one left.
void CPopMsgTipsDlg::onAlarmRemoved(int index)
{
    const int count = m_mapper->model()->rowCount();
    if (count == 0)
        slideDown();
    else if (m_mapper->currentIndex() < 0)
        showAlarm(qMin(index, count - 1));
    else
        showCount();
}

void CPopMsgTipsDlg::showCount()
{
    const int count = m_mapper->model()->rowCount();
    m_pager->slotEnableBtns(m_mapper->currentIndex(), count);
    m_closeAll->setAlarmCount(count);
}

void CPopMsgTipsDlg::closeAlarm()
{
    if (!m_shown.isSeen())
        return;
    m_sound.stop();
    m_mapper->model()->removeRow(m_mapper->currentIndex());
}

// Removes the rows from firstSeen to the end and leaves those in front: with five alarms and
// firstSeen 2, rows 2 to 4 go while 0 and 1 stay.
void CPopMsgTipsDlg::closeAll(int firstSeen)
{
    m_sound.stop();
    QAbstractItemModel *const alarms = m_mapper->model();
    alarms->removeRows(firstSeen, alarms->rowCount() - firstSeen);
}

void CPopMsgTipsDlg::goToAlarm()
{
    const int index = m_mapper->currentIndex();
    if (index < 0 || !m_shown.isSeen())
        return;
    // All values are read now, because rows can shift during the visit and the check, after which
    // index may mean another alarm. The persistent index below follows such shifts.
    const auto text = [&](int column) { return m_mapper->model()->index(index, column).data().toString(); };
    const bool isFire = text(FireAlarmInfos::KindColumn).toInt() == FireAlarmInfos::FireControlAlarm;
    const bool isButton = text(FireAlarmInfos::ContentColumn) == FireAlarmInfos::buttonAlarmText();
    const QString deviceId = text(FireAlarmInfos::DeviceIdColumn), name = text(FireAlarmInfos::NameColumn);
    const qint64 time = text(FireAlarmInfos::TimeColumn).toLongLong();

    m_sound.stop();
    cancelFileDialogs();
    FireAlarmInfos *const alarms = FireAlarmInfos::Instance();
    const QPersistentModelIndex alarm = alarms->visit(index);
    if (parentWidget())
        bringToFront(parentWidget()->window()); // before the check, which may ask the operator
    const RequestGuard guard(this);
    // Without a check, viewing is allowed. If it is refused, the wall is not touched and the
    // alarm, fire or not, ends at waitAgain() below.
    const bool mayView = !m_viewCheck || m_viewCheck();
    if (!guard.isWanted())
        return;
    if (mayView && isFire) {
        alarms->open(alarm);
        emit signalExpand();
        return;
    }
    const auto finish = [=](bool isSeen) { finishVisit(alarm, isSeen); };
    const bool isShown =
        mayView && (isButton ? showCamera(deviceId, name, finish) : showRecording(deviceId, time, this, finish));
    if (!guard.isWanted())
        return;
    // m_isReturning is not set here, so unlike in finishVisit() the returning row is treated as a
    // new arrival and may be shown at once.
    if (!isShown)
        alarms->waitAgain(alarm);
}

// An alarm whose video was not seen waits again. The pop-up goes on showing the next one: an operator who goes
// through several alarms would otherwise get the same two in turn.
void CPopMsgTipsDlg::finishVisit(const QPersistentModelIndex &alarm, bool isSeen)
{
    if (isSeen)
        return FireAlarmInfos::Instance()->remove(alarm);
    // The flag has to surround the call, because rowsInserted is handled while waitAgain() runs.
    m_isReturning = true;
    FireAlarmInfos::Instance()->waitAgain(alarm);
    m_isReturning = false;
}

// Returns whether the wall shows it. If not, the operator has been told why, or has chosen something else for the wall.
bool CPopMsgTipsDlg::showCamera(const QString &serialNo, const QString &name, const std::function<void(bool)> &finish)
{
    VideoManager *const wall = VideoManager::Instance();
    // Both guards have to exist before the fetch to notice what happens during it. The second one
    // also follows the wall's playback requests, so it can lapse while the first still holds.
    const RequestGuard guard(this), newestChoice(this, wall->playbackRequests());
    const std::shared_ptr<ModelDeviceInfo> camera = fetchCameraBySerialNo(serialNo);
    if (!guard.isWanted())
        return false;
    if (!camera) {
        ShowToast(ToastError, tr("Service error"), parentWidget() ? parentWidget()->window() : nullptr);
        return false;
    }
    registerCamera(*camera);
    if (newestChoice.isWanted())
        return showLiveView(camera->mac, name, this, finish);

    // The operator has gone on to something else meanwhile, such as the next alarm. That stays in front.
    const int windowCount = wall->getScreenSplitMgr()->currentLayout().windowCount();
    // Either way there is no live window to spare beside the operator's choice, so the result
    // false sends the alarm back to waiting.
    if (wall->videoMode() == VIDEO_MODE_PLAYBACK || windowCount == 1)
        return false;
    // Late alarms take turns in the other windows. With four full windows and window 0 current,
    // the first goes to 1 and m_late becomes {0, 1}; the next starts from 1 and goes to 2, then 3.
    // After that (3 + 1) % 4 = 0 would hit the operator's window, so the turn begins again at 1. A
    // remembered window that a smaller layout no longer has is ignored.
    const int current = wall->curVideoIndex();
    // On a full wall, a camera replaces the one after the current window's. That may be the previous late alarm's.
    if (m_late.current == current && m_late.window < windowCount && (m_late.window + 1) % windowCount != current)
        wall->setCurVideoIndex(m_late.window);
    const bool isShown = showLiveView(camera->mac, name, this, finish);
    // curVideoIndex() is read as the window that the camera went to, so this has to come before
    // the operator's window is made current again.
    m_late = {current, wall->curVideoIndex()};
    wall->setCurVideoIndex(current);
    return isShown;
}
