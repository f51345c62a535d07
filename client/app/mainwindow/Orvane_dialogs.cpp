// The dialogs that the main window opens. Most sit in a frame that covers the window, is created on first use, and
// keeps its content when it is closed.

#include "app/mainwindow/Orvane.h"

#include "app/mainwindow/ClientWidget.h"
#include "app/mainwindow/PageUrls.h"
#include "app/titlebar/menus/FeedBackMenuWgt.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "devicetree/labels/WgtDeviceLabel.h"
#include "devicetree/polling/WgtPollTask.h"
#include "pages/alarms/list/WgtAlarmList.h"
#include "pages/alarms/offline/WgtOfflineAlarmSet.h"
#include "pages/alarms/subscription/WgtAlarmSubscribe.h"
#include "pages/devicesettings/WgtSettingsMain.h"
#include "pages/preferences/WgtAbout.h"
#include "pages/preferences/WgtChangeLanguage.h"
#include "pages/preferences/WgtPathConfig.h"
#include "pages/recordings/WgtPlayBackNoService.h"
#include "pages/web/WebViweContainer.h"
#include "pages/web/WgtEventListMiniBlink.h"
#include "records/DeviceMgr.h"
#include "restmgr/tools/Times.h"
#include "video/VideoManager.h"
#include "video/adapters/DeviceFacts.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/wall/WgtVideoDownload.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/notices/DownloadNotice.h"
#include "widgets/pickers/FilePickers.h"

#include <Brannock/AbortableRequests.h>

#include <QFileInfo>
#include <QPointer>
#include <QScopedValueRollback>
#include <QStackedWidget>
#include <QtConcurrentRun>

namespace {

constexpr double editorShape = 1.6; // width by height
constexpr double listShape = 1.8;

constexpr int maxWantedFiles = 50;

enum EventListType { AlarmList = 0, EventPage = 1 };

QString playingDevice(VIDEO_MODE mode)
{
    const VideoManager *wall = VideoManager::Instance();
    return wall->getVideoCtrlAdapter(mode == VIDEO_MODE_LIVE ? wall->curVideoIndex() : 0)->getDeviceId(mode);
}

QString extensionOf(const QString &fileName)
{
    return fileName.contains('.') ? fileName.section('.', -1) : QString();
}

bool isImage(const QString &fileName)
{
    return QStringList{"jpg", "jpeg", "png"}.contains(extensionOf(fileName));
}

QString fileFilterFor(const QString &fileName)
{
    const QString extension = extensionOf(fileName);
    if (extension == "docx" || extension == "doc")
        return Orvane::tr("Word file(*.docx *.doc)");
    if (extension == "xlsx" || extension == "xls")
        return Orvane::tr("Excel file(*.xlsx *.xls)");
    if (extension == "pdf")
        return Orvane::tr("PDF file(*.pdf)");
    if (isImage(fileName))
        return Orvane::tr("Image file(*.jpg *.jpeg *.png)");
    return fileName.contains('.') ? Orvane::tr("All file(*)") : QString();
}

// Also true for the frame itself, and for a dialog above it.
bool isInFrame(const QWidget *widget)
{
    while (widget && !dynamic_cast<const DimmedWindow *>(widget))
        widget = widget->parentWidget();
    return widget;
}

// The frame's own code may be on the stack.
template <class Frame>
void discard(Frame *&frame)
{
    if (!frame)
        return;
    frame->hide();
    std::exchange(frame, nullptr)->deleteLater();
}

} // namespace

template <class Content>
Content *Orvane::frameContent(WgtModalBase<Content> *&frame)
{
    if (!frame)
        frame = new WgtModalBase<Content>(this);
    return frame->content();
}

void Orvane::closeFrames()
{
    for (QWidget *frame : QList<QWidget *>{m_pWgtPollTask, m_pEventListBlink, m_pWgtPathConfig, m_pWgtVideoDownload,
                                           m_pWgtSettings, m_pWgtAlarmList, m_pWgtDeviceLabel, m_pWgtAlarmSubscribe}) {
        if (frame)
            _ResizeAndShowWidget(frame, false);
    }
}

void Orvane::closeDialogs()
{
    discard(m_pWgtVideoDownload);
    for (QWidget *child : findChildren<QWidget *>(QString(), Qt::FindDirectChildrenOnly)) {
        if (child->isWindow())
            child->hide();
    }
}

void Orvane::closeModalDialogs()
{
    if (m_pWebPopup->isVisible())
        closeWebPopup();
    for (QWidget *window : findChildren<QWidget *>()) {
        if (window->isVisible() && window->windowModality() == Qt::WindowModal)
            window->close();
    }
}

void Orvane::uncoverWall()
{
    closeModalDialogs();
    for (QWidget *window : findChildren<QWidget *>()) {
        if (window->isVisible() && window->windowType() == Qt::Dialog && isInFrame(window))
            window->close();
    }
}

QSize Orvane::dialogSize(double widthByHeight) const
{
    const int dialogHeight = int(0.8 * height());
    return {int(widthByHeight * dialogHeight), dialogHeight};
}

void Orvane::slotShowNoServiceWnd(QString strDeviceName, int alarmType)
{
    WgtPlayBackNoService notice;
    notice.setDeviceName(strDeviceName);
    notice.setAlarmType(alarmType);
    connect(QvCore::Instance(), &QvCore::signalLogout, &notice, &QDialog::reject);
    notice.exec();
}

void Orvane::slotShowEventList(int type)
{
    if (!QvCore::Instance()->CheckNetworkConnected())
        return;
    const QString deviceId = playingDevice(VideoManager::Instance()->videoMode());
    const auto device = DeviceMgr::Instance()->GetDevice(deviceId);
    if (type == EventPage) {
        m_eventListDevice = deviceId;
        WgtEventListMiniBlink *page = frameContent(m_pEventListBlink);
        _ResizeAndShowWidget(m_pEventListBlink, true);
        page->ResizeToParent();
        page->ShowEventListWidget(deviceId.toStdString(), device->getToken().toStdString(), 0, device->getDeviceName(),
                                  device->getShareId(), 1);
    } else if (type == AlarmList) {
        WgtAlarmList *page = frameContent(m_pWgtAlarmList);
        connect(page, &WgtAlarmList::signalPlayClip, this, &Orvane::playEventClipForUpdateDevice, Qt::UniqueConnection);
        page->setFixedSize(dialogSize(listShape));
        _ResizeAndShowWidget(m_pWgtAlarmList, true);
        const Qv_DEVICE_INFO record = device->GetDeviceInfo();
        page->showList(&record, 1);
    }
}

void Orvane::slotShowAddDevicePool()
{
    WgtPollTask *editor = frameContent(m_pWgtPollTask);
    const RequestGuard guard(this);
    WaitProcessingEvents(50, 10);
    if (!guard.isWanted())
        return;
    editor->setFixedSize(dialogSize(editorShape));
    editor->initTask(WgtPollTask::NewTask, {}, {});
    editor->setTitle(tr("addPool"));
    _ResizeAndShowWidget(m_pWgtPollTask, true);
}

void Orvane::showModifyPollTask(QString first, QString second)
{
    WgtPollTask *editor = frameContent(m_pWgtPollTask);
    editor->setFixedSize(dialogSize(editorShape));
    editor->setTitle(tr("editPool"));
    _ResizeAndShowWidget(m_pWgtPollTask, true);
    editor->initTask(WgtPollTask::EditTask, first, second);
}

void Orvane::showWebPopup(const QSize &size)
{
    m_pWebPopup->resize(size);
    MoveToCenterOf(m_pWebPopup, this);
    m_pWebPopup->show();
}

void Orvane::closeWebPopup()
{
    m_pWebPopup->hide();
    m_pWebPopupView->loadUrl("about:blank");
}

void Orvane::slotShowConfCoordinates(QString id, QString name, int type, QString lon, QString lat)
{
    m_pWebPopupView->loadUrl(pageurls::coordinatePicker(id, name, type, lon, lat));
    showWebPopup({1002, 538});
}

void Orvane::loadFeedbackPage()
{
    m_pWebPopupView->loadUrl(pageurls::feedback());
}

void Orvane::slotShowFeedback()
{
    m_pFeedBackMenu->hide();
    loadFeedbackPage();
    showWebPopup({619, 475});
}

void Orvane::onShowFeedBackMenu(QPoint pt)
{
    if (m_pFeedBackMenu)
        m_pFeedBackMenu->popUp(pt);
}

void Orvane::slotShowPathSettingWnd()
{
    WgtPathConfig *preferences = frameContent(m_pWgtPathConfig);
    preferences->setOverloadProtection(overloadProtection());
    connect(preferences, &WgtPathConfig::signalOverloadProtectionChanged, this, &Orvane::setOverloadProtection,
            Qt::UniqueConnection);
    _ResizeAndShowWidget(m_pWgtPathConfig, true);
}

void Orvane::slotShowAboutWnd()
{
    frameContent(m_pWgtAbout);
    _ResizeAndShowWidget(m_pWgtAbout, true);
}

void Orvane::slotShowChangeLanguageWnd()
{
    frameContent(m_pWgtChangeLanguage);
    _ResizeAndShowWidget(m_pWgtChangeLanguage, true);
}

// The dialog shows the time in the device's own time zone.
void Orvane::slotShowDownloadVideo(int64_t ms)
{
    const auto device = DeviceMgr::Instance()->GetDevice(playingDevice(VIDEO_MODE_PLAYBACK));
    frameContent(m_pWgtVideoDownload)->setStartDateTime(device->clockTime(ms));
    _ResizeAndShowWidget(m_pWgtVideoDownload, true);
}

void Orvane::slotShowSettings(std::string aDeviceId, std::string aChannelNo, std::string aDeviceToken)
{
    frameContent(m_pWgtSettings)->setDevice(aDeviceId, aChannelNo, aDeviceToken);
    _ResizeAndShowWidget(m_pWgtSettings, true);
    // Not within the menu's click: it would end whenever the settings are loaded, and Qt then forgets which button the
    // operator is pressing.
    QMetaObject::invokeMethod(m_pWgtSettings->content(), &WgtSettingsMain::ShowSetting, Qt::QueuedConnection);
}

void Orvane::slotAlarmOfflineSet(QString deviceId, QString deviceName)
{
    m_pOfflineAlarmSet->showSetWgt(deviceId, deviceName);
}

void Orvane::slotAlarmSubscribeSet(QString deviceId, QString cameraId, QString branchId)
{
    WgtAlarmSubscribe *editor = frameContent(m_pWgtAlarmSubscribe);
    connect(editor, &WgtAlarmSubscribe::signalFinishEditAlarmSubscribe, this, &Orvane::onFinishAlarmSubscribeSet,
            Qt::UniqueConnection);
    _ResizeAndShowWidget(m_pWgtAlarmSubscribe, true);
    editor->loadAlarmSubscribe(deviceId, cameraId, branchId);
}

void Orvane::onFinishAlarmSubscribeSet()
{
    m_pClientWidget->GetWebViewCommon()->getMessageProcessor()->notifyWeb(WebMessageProcessor::FinishEditSubscribe);
}

// The label editor always starts afresh.
void Orvane::onShowDeviceLabelWgt()
{
    if (m_isOpeningLabelEditor) // its labels are still being requested
        return;
    const QScopedValueRollback opening(m_isOpeningLabelEditor, true);
    discard(m_pWgtDeviceLabel);
    const RequestGuard guard(frameContent(m_pWgtDeviceLabel));
    WgtDeviceLabel *editor = m_pWgtDeviceLabel->content();
    editor->setFixedSize(dialogSize(listShape));
    _ResizeAndShowWidget(m_pWgtDeviceLabel, true);
    editor->ShowWgt();
    if (guard.isWanted())
        editor->adjustWgtLabelHeight();
}

// A page can ask for many files at once. The operator chooses their places one after the other, until they cancel one.
void Orvane::onDownLoadFile(QString strUrl, QString strFileName)
{
    if (m_wantedFiles.size() == maxWantedFiles)
        return;
    m_wantedFiles.push_back({strUrl, strFileName});
    if (m_wantedFiles.size() > 1)
        return;
    const RequestGuard guard(this);
    while (!m_wantedFiles.isEmpty()) {
        const auto [url, name] = m_wantedFiles.first();
        const QString path = chooseSavePath(name);
        if (!guard.isWanted()) // the list is that of the next user
            return;
        if (path.isEmpty())
            return m_wantedFiles.clear();
        saveFile(url, name, path);
        m_wantedFiles.removeFirst();
    }
}

// Large files take minutes, in which the operator needs the client. A failed download leaves a file that was at the
// chosen path as it is.
void Orvane::saveFile(const QString &url, const QString &fileName, const QString &path)
{
    const RequestGuard guard(this);
    const auto isCancelled = std::make_shared<std::atomic<bool>>(false);
    const auto hideNotice = showDownload(QFileInfo(path).fileName(), [isCancelled] { *isCancelled = true; });
    QtConcurrent::run(&m_fileRequests, [=] {
        const auto isUnwanted = [=] { return *isCancelled || !guard.isWanted(); };
        const AbortableRequests requests(isUnwanted);
        const bool isSaved = !isUnwanted() && QvDataCore::Instance()->RequestDownLoadFile(
                                                  url.toStdWString(), path.toStdWString(), isImage(fileName));
        QvDataCore::Instance()->Deliver(guard, [=] {
            hideNotice();
            if (!*isCancelled)
                reportDownload(isSaved);
        });
    });
}

std::function<void()> Orvane::showDownload(const QString &fileName, std::function<void()> cancel)
{
    const QPointer<DownloadNotice> notice =
        new DownloadNotice(fileName, m_pClientWidget->GetStackedWidget()->currentWidget());
    connect(notice, &DownloadNotice::signalCancelled, this, std::move(cancel));
    return [notice] {
        if (notice)
            notice->finish();
    };
}

// Empty when the operator cancels, or is choosing already. The name comes from a page, which must not choose the
// folder.
QString Orvane::chooseSavePath(const QString &fileName)
{
    if (m_isChoosingSavePath)
        return {};
    const QScopedValueRollback choosing(m_isChoosingSavePath, true);
    const QFileInfo wanted(fileName);
    const QString suffix = wanted.suffix().isEmpty() ? QString() : '.' + wanted.suffix();
    const QString name = fitIntoFileName(wanted.completeBaseName(), suffix) + suffix;
    return pickSavePath(this, tr("Select Path"), name, fileFilterFor(fileName), wanted.suffix());
}

void Orvane::reportDownload(bool isSaved)
{
    if (isSaved)
        ShowSuccessTip(tr("Download success!"), this);
    else
        ShowErrorTip(tr("Download fail!"), this);
}
