#include "pages/alarms/pushed/CPopMsgTipsDlg.h"

#include "core/QvCore.h"
#include "core/managers/CameraItems.h"
#include "core/requests/CameraLookup.h"
#include "pages/alarms/pushed/AlarmPager.h"
#include "pages/alarms/pushed/FireAlarmInfos.h"
#include "pages/alarms/pushed/RollLineEdit.h"
#include "records/DeviceMgr.h"
#include "records/ModelDeviceInfo.h"
#include "restmgr/RequestGuard.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/frames/Translucency.h"
#include "widgets/notices/CommonUi.h"

#include <QDataWidgetMapper>
#include <QGuiApplication>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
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
})";

// Unlike copyCameraItem() this keeps the labels and the state of a sensor, which nobody refreshes afterwards.
void registerCamera(const ModelDeviceInfo &camera)
{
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

// The window manager doesn't do it, as it doesn't know of the click on the pop-up.
void bringToFront(QWidget *window)
{
    if (window->isMinimized())
        window->showMaximized();
    window->raise();
    window->activateWindow();
}

} // namespace

// Window managers hide tool windows while another program is active, so it bypasses them.
CPopMsgTipsDlg::CPopMsgTipsDlg(QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint | Qt::BypassWindowManagerHint)
{
    setObjectName("CPopMsgTipsDlg");
    setAttribute(Qt::WA_ShowWithoutActivating);
    makeTranslucent(this);
    setStyleSheet(styles);
    setFixedSize(windowWidth, 280);
    move(parkedPosition());

    auto *pager = new AlarmPager(this);
    pager->previous->setObjectName("m_pBtnTabLeft");
    pager->next->setObjectName("m_pBtnTabRight");
    auto *middle = form::row(nullptr, 20);
    middle->addWidget(pager->previous);
    middle->addLayout(createFields(), 1);
    middle->addWidget(pager->next);

    auto *enter = form::named<QPushButton>("m_pBtnEnter", tr("前往查看"));
    enter->setMinimumSize(90, 32);

    QFrame *frame = form::panel(this, "frame", 8);
    addFrameShadow(frame, 5);
    auto *column = form::column(frame, 10, {16, 16, 16, 16});
    column->addLayout(createHeader(pager->count));
    column->addLayout(middle, 1);
    column->addWidget(enter, 0, Qt::AlignHCenter);

    m_slide.setDuration(slideMs);
    connect(&m_slide, &QPropertyAnimation::finished, this, [this] {
        if (m_isClosing)
            hide();
    });
    connect(enter, &QPushButton::clicked, this, &CPopMsgTipsDlg::goToAlarm);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &QWidget::close);
    connect(QvCore::Instance(), &QvCore::signalAlarmWgtClose, this, &QWidget::close);
}

QLayout *CPopMsgTipsDlg::createHeader(QLabel *count)
{
    constexpr int sideWidth = 90; // of the count and of the close button's side, which centres the title
    count->setFixedWidth(sideWidth);
    auto *icon = form::named<QLabel>("m_pLabelIcon");
    icon->setFixedSize(16, 16);
    auto *closeButton = form::named<CloseButton>("m_pBtnClose");
    closeButton->setFixedSize(20, 20);
    connect(closeButton, &QPushButton::clicked, this, &CPopMsgTipsDlg::closeAnimation);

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
        FireAlarmInfos::Instance()->mapper()->addMapping(field, column);
    };
    fields->addStretch();
    add(form::named<QLineEdit>("alarmTime"), FireAlarmInfos::TimeTextColumn);
    add(form::named<RollLineEdit>("deviceName"), FireAlarmInfos::NameColumn);
    add(form::named<RollLineEdit>("alarmContent"), FireAlarmInfos::ContentColumn);
    fields->addStretch();
    return fields;
}

QPoint CPopMsgTipsDlg::cornerPosition() const
{
    return QGuiApplication::primaryScreen()->availableGeometry().bottomRight() - rect().bottomRight();
}

// Just below the visible area.
QPoint CPopMsgTipsDlg::parkedPosition() const
{
    return cornerPosition() + QPoint(0, height());
}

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
    slideTo(cornerPosition());
    if (isHidden()) {
        winId();                                     // creates the window
        windowHandle()->setTransientParent(nullptr); // some desktops hide it together with a minimised owner
    }
    show();
}

void CPopMsgTipsDlg::slotSetAlarmInfos(QJsonObject obj)
{
    slideUp();
    m_sound.play();
    FireAlarmInfos::Instance()->setAlarmInfos(obj);
}

void CPopMsgTipsDlg::closeAnimation()
{
    m_isClosing = true;
    slideTo(parkedPosition());
    m_sound.stop();
}

void CPopMsgTipsDlg::goToAlarm()
{
    // Another alarm may become current while the operator is being asked.
    FireAlarmInfos *alarms = FireAlarmInfos::Instance();
    const QAbstractItemModel *model = alarms->mapper()->model();
    const QPersistentModelIndex row = model->index(alarms->mapper()->currentIndex(), 0);
    const int kind = alarms->currentType();
    const QString deviceId = alarms->currentText(FireAlarmInfos::DeviceIdColumn);
    const QString name = alarms->currentText(FireAlarmInfos::NameColumn);
    const qint64 time = alarms->currentText(FireAlarmInfos::TimeColumn).toLongLong();
    const bool isButton = alarms->currentText(FireAlarmInfos::ContentColumn) == FireAlarmInfos::buttonAlarmText();

    closeAnimation();
    if (parentWidget())
        bringToFront(parentWidget()->window()); // before the check, which may ask the operator
    const RequestGuard guard(this);
    if ((m_viewCheck && !m_viewCheck()) || !guard.isWanted())
        return;

    if (kind == FireAlarmInfos::FireControlAlarm) {
        alarms->setCurrentIndex(row.row());
        emit signalExpand();
        return;
    }
    if (isButton)
        return showLiveView(deviceId, name);
    emit QvCore::Instance()->signalNeedShowPlayback(deviceId, time);
    if (guard.isWanted() && DeviceMgr::Instance()->findAlarmDevice(deviceId).isEmpty())
        returnToAlarm(); // the main window has looked for the camera, too
}

void CPopMsgTipsDlg::showLiveView(const QString &serialNo, const QString &name)
{
    const RequestGuard guard(this);
    const std::shared_ptr<ModelDeviceInfo> camera = fetchCameraBySerialNo(serialNo);
    if (!guard.isWanted())
        return;
    if (!camera) {
        ShowToast(ToastError, tr("Service error"), parentWidget() ? parentWidget()->window() : nullptr);
        return returnToAlarm();
    }
    registerCamera(*camera);
    emit QvCore::Instance()->signalStartPreview(camera->mac, name);
}

void CPopMsgTipsDlg::returnToAlarm()
{
    if (FireAlarmInfos::Instance()->mapper()->currentIndex() >= 0)
        slideUp();
}
