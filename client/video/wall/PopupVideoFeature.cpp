/*
 * Offers stop, full screen, sound and settings for one live window. Before the menu opens,
 * setVideoIndex picks that window, remembers its device and fits the entries to the device family
 * and the mute state, while setFullScreen words the full-screen entry. Each entry records a usage
 * event and closes the menu; stop and sound act through VideoManager, full screen and settings
 * through signals.
 */
#include "PopupVideoFeature.h"

#include "cloudapi/facade/TokenStore.h"
#include "core/QvCore.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "records/DeviceMgr.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"

namespace {

QString icon(const char *file)
{
    return QStringLiteral(":/Orvane/Assets/Image/Video/") + file;
}

} // namespace

PopupVideoFeature::PopupVideoFeature(QWidget *parent) : PanelMenu(parent)
{
    const auto stop = [this] {
        RecordEventAspect::Before(g_usageEvents.pc_live_right_click_stop);
        closeFrame();
        VideoManager::Instance()->stopPreview(m_window);
    };
    const auto toggleFullScreen = [this] {
        RecordEventAspect::Before(g_usageEvents.pc_live_right_click_full_screen);
        closeFrame();
        emit signalFullScreen();
    };
    const auto toggleSound = [this] {
        RecordEventAspect::Before(g_usageEvents.pc_live_right_click_mute);
        // The state is read again at the click, so the entry toggles what holds now, even if the
        // mute state has changed since the menu opened.
        VideoManager::Instance()->setMute(!isMuted(), VIDEO_MODE_LIVE, m_window);
        closeFrame();
    };
    addEntry(Stop, "pBtn_MenuStop", tr("Stop"), icon("video_feature_stop.svg"), stop);
    addEntry(FullScreen, "pBtn_MenuFullScreen", tr("Full screen"), icon("video_feature_fullscreen.svg"),
             toggleFullScreen, Position::First);
    // Text and icon are provisional: setVideoIndex replaces both according to the window's mute
    // state.
    addEntry(Sound, "pBtn_MenuSound", tr("Turn off sound"), icon("video_feature_mute.svg"), toggleSound);
    addEntry(Settings, "pBtn_MenuSetting", tr("Setting"), ":/Orvane/Assets/Image/HomeMenu/icon_sz.svg",
             [this] { slotShowSetting(); });

    // Its entries would act on the camera that a polling plan shows next.
    connect(VideoManager::Instance(), &VideoManager::signalWindowStatusChange, this, [this](int window) {
        // A status change that keeps the same device leaves the menu open. A window that has lost
        // its device yields an empty id, which differs too and closes it.
        if (isVisible() && window == m_window && deviceId() != m_deviceId)
            closeFrame();
    });
}

void PopupVideoFeature::setVideoIndex(int aIndex)
{
    // Must come first: deviceId() and isMuted() below look up the adapter of m_window.
    m_window = aIndex;
    m_deviceId = deviceId();
    const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(m_window);
    const int family = adapter ? adapter->deviceFactoryType(VIDEO_MODE_LIVE) : DEVICE_FACTORY_UNSET;
    // The device record is looked up for this one family only; for others the && stops before
    // GetDevice.
    const bool isLimited = family == DEVICE_FACTORY_JX && DeviceMgr::Instance()->GetDevice(deviceId())->isSouth;
    entry(Settings)->setEnableVisible(hasSettings(family));
    entry(Sound)->setEnableVisible(!isLimited);
    // The entry names what a click will do, not the present state: a muted window offers to turn
    // the voice on.
    if (isMuted())
        showAs(Sound, tr("Turn on voice"), "video_feature_mute.svg");
    else
        showAs(Sound, tr("Turn off voice"), "video_feature_mute_off.svg");
}

void PopupVideoFeature::setFullScreen(bool isFullScreen)
{
    if (isFullScreen)
        showAs(FullScreen, tr("Exist full screen"), "video_feature_exit_fullscreen.png");
    else
        showAs(FullScreen, tr("Full screen"), "video_feature_fullscreen.svg");
}

void PopupVideoFeature::showAs(Entry id, const QString &text, const char *iconFile)
{
    entry(id)->setText(text);
    entry(id)->setToolTip(text);
    entry(id)->setIcon(QIcon(icon(iconFile)));
}

QString PopupVideoFeature::deviceId() const
{
    const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(m_window);
    return adapter ? adapter->getDeviceId(VIDEO_MODE_LIVE) : QString();
}

bool PopupVideoFeature::isMuted() const
{
    // Without an adapter the state keeps its default values, and their mute flag is returned.
    PlayControlState state;
    if (const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(m_window))
        adapter->getPlayControlState(VIDEO_MODE_LIVE, state);
    return state.mute;
}

void PopupVideoFeature::slotShowSetting()
{
    RecordEventAspect::Before(g_usageEvents.pc_live_right_click_set);
    closeFrame();
    // Goes out before the settings signal, so directly connected receivers leave full screen
    // first.
    emit signalShowNormalScreen();

    const QString id = deviceId();
    const auto device = DeviceMgr::Instance()->GetDevice(id);
    const QString shareId = device->getShareId();
    // A device with a share id uses the token stored under that id; one without uses its own.
    const QString token = shareId.isEmpty() ? device->getToken() : QString(qv::GetTokenByKey(shareId.toUtf8()));
    emit QvCore::Instance()->signalShowSettings(id.toStdString(), {}, token.toStdString());
}
