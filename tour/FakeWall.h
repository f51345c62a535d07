/*
 * Builds a video page whose cameras and players are fake, and offers what test cases need to start
 * cameras on it and to wait for their pictures. openWall() comes first: it installs the players,
 * registers a camera for each window and creates the page that the other functions reach through
 * the shared pointer. play() then requests previews, the page draws still pictures into the
 * windows of the playing ones, and waitForPictures() returns once the expected number is on the
 * screen.
 */
#pragma once

#include "support/Language.h"
#include "support/TestCase.h"

#include <cloudapi/facade/TokenStore.h>
#include <core/QvDataCore.h>
#include <globals/GlobalObj.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>
#include <video/layouts/ScreenSplitMgr.h>
#include <video/tests/FakePlayers.h>
#include <video/toolbar/WgtVideoControl.h>
#include <video/wall/WallStyle.h>
#include <video/wall/WgtVideoArea.h>
#include <video/wall/WgtVideoDownload.h>
#include <video/wall/WgtVideoMain.h>
#include <widgets/frames/WgtModalBase.h>
#include <widgets/notices/CommonUi.h>

#include <Footage/Footage.h>

#include <QGuiApplication>
#include <QPainter>
#include <QScreen>
#include <QTimer>

#include <xcb/xcb.h>

// The video page with fake players, for the test cases that use it.
namespace fakewall {

inline VideoManager &manager()
{
    return *VideoManager::Instance();
}

inline QString cameraId(int number)
{
    return QString::number(number);
}

inline QSize fittingScreen(QSize size)
{
    // A window larger than the screen would be partly out of reach for the pointer and missing
    // from screenshots.
    return size.boundedTo(QGuiApplication::primaryScreen()->availableSize());
}

// Like real players, the fake ones draw into their windows through an X connection of their own.
class WallPage : public WgtVideoMain
{
public:
    explicit WallPage(std::shared_ptr<FakePlayers> players) : m_players(std::move(players))
    {
        // Frameless and translucent like the main window, which matters to the native windows in it.
        setWindowFlag(Qt::FramelessWindowHint);
        setAttribute(Qt::WA_TranslucentBackground);
        resize(fittingScreen({1500, 860}));
        connect(wgt_VideoFunction, &WgtVideoControl::signalShowDownloadVideo, this, &WallPage::showDownload);
        connect(&manager(), &VideoManager::signalRetryPreview, this,
                [](const QString &id, int index) { manager().restartPreview(manager().attachDevice(id, index)); });
        connect(&m_frameTimer, &QTimer::timeout, this, &WallPage::drawFrames);
        // Draws again about seven times a second, since an X window may lose its contents when it
        // is covered, moved or resized.
        m_frameTimer.start(150);
    }

    ~WallPage() override
    {
        xcb_disconnect(m_connection);
        // Runs before the base class destroys its widgets, so the manager shuts down while the
        // windows of the video area still exist.
        manager().shutDown();
        releaseSharedObjects();
    }

    void drawFrames()
    {
        for (int index = 0; index < g_wallWindowCount; ++index) {
            // The live target of window 3 is called "w3". Playback is drawn in the first window
            // only, under the name "p0".
            if (manager().getVideoCtrlAdapter(index)->isPlaying(VIDEO_MODE_LIVE))
                draw(m_players->target(QString("w%1").arg(index)));
        }
        if (manager().getVideoCtrlAdapter(0)->isPlaying(VIDEO_MODE_PLAYBACK))
            draw(m_players->target("p0"));
        // Asking for the focus is a round trip: its reply comes after the server has handled all
        // earlier requests of this connection. When drawFrames() returns, the pictures have
        // therefore reached the windows.
        std::free(xcb_get_input_focus_reply(m_connection, xcb_get_input_focus(m_connection), nullptr));
    }

private:
    // The window is translucent, so whatever isn't painted here would let the desktop show
    // through.
    void paintEvent(QPaintEvent *) override { QPainter(this).fillRect(rect(), Qt::white); }

    void draw(const PlayTarget &target)
    {
        auto *geometry = xcb_get_geometry_reply(m_connection, xcb_get_geometry(m_connection, target.window), nullptr);
        // There is no reply when the window has been destroyed in the meantime.
        if (!geometry)
            return;
        QImage frame(geometry->width, geometry->height, QImage::Format_RGB32);
        // Kept because the reply is freed before the image is sent, and the server rejects an
        // image whose depth differs from that of the window.
        const auto depth = geometry->depth;
        std::free(geometry);

        const int scene = target.deviceId.toInt() % footage::sceneCount;
        // Each picture is decoded at its first use and then kept. The numeric id of the camera
        // chooses it, so a camera always shows the same scene.
        if (m_scenes[scene].isNull())
            m_scenes[scene].loadFromData(QByteArray::fromStdString(footage::still(footage::Scene(scene))));
        const QImage picture = m_scenes[scene].scaled(frame.size(), Qt::KeepAspectRatio, Qt::SmoothTransformation);
        frame.fill(Qt::black);
        // Centres the picture between black bars: one of 400 x 225 in a window of 400 x 300 starts
        // at y = 149 - 112 = 37. The temporary painter is finished before the pixels are read
        // below.
        QPainter(&frame).drawImage(frame.rect().center() - picture.rect().center(), picture);

        // A graphics context fits only drawables of the same depth and screen, so each window gets
        // one of its own for the moment.
        const xcb_gcontext_t context = xcb_generate_id(m_connection);
        xcb_create_gc(m_connection, context, target.window, 0, nullptr);
        xcb_put_image(m_connection, XCB_IMAGE_FORMAT_Z_PIXMAP, target.window, context, frame.width(), frame.height(), 0,
                      0, 0, depth, frame.sizeInBytes(), frame.constBits());
        xcb_free_gc(m_connection, context);
    }

    void showDownload(int64_t position)
    {
        auto *frame = new WgtModalBase<WgtVideoDownload>(this);
        // Shows the same instant in UTC+8 whatever the time zone of the machine: position 0
        // becomes 08:00 on 1 January 1970.
        frame->content()->setStartDateTime(QDateTime::fromMSecsSinceEpoch(position).toOffsetFromUtc(8 * 3600));
        ShowOverlayOn(frame, this);
    }

    const std::shared_ptr<FakePlayers> m_players;
    xcb_connection_t *const m_connection = xcb_connect(nullptr, nullptr);
    std::array<QImage, footage::sceneCount> m_scenes;
    QTimer m_frameTimer;
};

inline std::shared_ptr<FakePlayers> players;
// Null until openWall() has run, and valid only as long as the widget that it returns. The
// functions below use it without checking.
inline WallPage *page = nullptr;

inline QWidget *openWall()
{
    const QStringList places = tour::say("Entrance,Till,Shop floor,Kitchen,Stockroom,Car park,Office,Yard",
                                         "入口,收银台,卖场,后厨,仓库,停车场,办公室,院子")
                                   .split(',');
    players = FakePlayers::install();
    for (int number = 0; number < g_wallWindowCount; ++number) {
        // The second argument goes 0, 0, 1, 1, 2, 2, 3, 3 and starts again at camera 8. The names
        // repeat after eight places with a higher number, so camera 9 is "Till 2".
        FakePlayers::addDevice(cameraId(number), number / 2 % 4,
                               QString("%1 %2").arg(places[number % places.size()]).arg(number / places.size() + 1));
    }
    const auto first = DeviceMgr::Instance()->GetDevice(cameraId(0));
    first->latitude = 31.23042;
    first->longitude = 121.4737;
    qv::SetCurUserId("7");
    QvDataCore::Instance()->setShowLatitude(true);
    GlobalObj::Instance()->InitTables();
    manager().initAdapters();
    return page = new WallPage(players);
}

inline void play(int first, int last)
{
    tour::inGui([&] {
        // Both ends are included, and camera n goes to window n: play(0, 3) fills the first four
        // windows.
        for (int index = first; index <= last; ++index)
            manager().requestPreview(cameraId(index), index);
    });
}

inline int countPictures()
{
    const auto items = page->videoArea()->findChildren<QWidget *>("wgt_Cover");
    // A picture shows where the cover has been hidden explicitly. The parent must be visible too,
    // or windows outside the current layout would count.
    return int(std::count_if(items.begin(), items.end(),
                             [](QWidget *cover) { return cover->isHidden() && cover->parentWidget()->isVisible(); }));
}

inline void waitForPictures(tour::User &user, int count)
{
    // In several steps, each with the time of one wait: a busy machine takes longer to start 64 players.
    for (int some = 8; some < count; some += 8)
        user.waitUntil(QString("%1 windows show a picture").arg(some), [some] { return countPictures() >= some; });
    // The last wait wants the exact number, so a window too many fails as well. For 20, the waits
    // are for 8, 16 and then 20.
    user.waitUntil(QString("%1 windows show a picture").arg(count), [count] { return countPictures() == count; });
    user.settle();
    // Doesn't leave the first frame to the timer, so that a screenshot taken right afterwards has
    // the pictures.
    tour::inGui([] { page->drawFrames(); });
}

// Qt calls a widget visible even when a player's window covers it, so look at the screen.
inline void waitUntilAboveVideo(tour::User &user, const QString &name, QRgb colour)
{
    // Two pixels in from the left and the bottom edge. The point is measured once, so the widget
    // must already be in its final place.
    const QPoint corner = user.withWidget<QWidget>(name, [](QWidget &widget) {
        return widget.mapToGlobal({2, widget.height() - 3});
    });
    user.waitUntil(name + " lies above the video", [&] {
        return page->screen()->grabWindow(0, corner.x(), corner.y(), 1, 1).toImage().pixel(0, 0) == colour;
    });
}

inline QString deviceIn(int index)
{
    return manager().getVideoCtrlAdapter(index)->getDeviceId(VIDEO_MODE_LIVE);
}

} // namespace fakewall
