#include "guide/Language.h"
#include "guide/Stop.h"

#include <cloudapi/facade/TokenStore.h>
#include <core/QvDataCore.h>
#include <globals/GlobalObj.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>
#include <video/layouts/ScreenSplitMgr.h>
#include <video/layouts/WgtSplitCustomScreenMode.h>
#include <video/tests/FakePlayers.h>
#include <video/wall/WallStyle.h>
#include <video/wall/WgtVideoArea.h>
#include <video/wall/WgtVideoDownload.h>
#include <video/wall/WgtVideoMain.h>
#include <widgets/FormParts.h>
#include <widgets/frames/WgtModalBase.h>
#include <widgets/notices/CommonUi.h>

#include <Footage/Footage.h>

#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QTimer>

#include <xcb/xcb.h>

namespace {

VideoManager &manager()
{
    return *VideoManager::GetInstance();
}

QString cameraId(int number)
{
    return QString::number(number);
}

// The video page with fake players. Like real ones, they draw into their windows through an X connection of their own.
class WallPage : public WgtVideoMain
{
public:
    explicit WallPage(std::shared_ptr<FakePlayers> players) : m_players(std::move(players))
    {
        // Frameless and translucent like the main window, which matters to the native windows in it.
        setWindowFlag(Qt::FramelessWindowHint);
        setAttribute(Qt::WA_TranslucentBackground);
        resize(1500, 860);
        auto *toolbar = form::row(wgt_VideoFunction, 8);
        const auto addButton = [&](const char *name, const QString &text, auto action) {
            auto *button = form::named<QPushButton>(name, text);
            toolbar->addWidget(button);
            connect(button, &QPushButton::clicked, this, action);
        };
        toolbar->addStretch();
        addButton("download", tour::say("Download", "下载"), [this] { showDownload(); });
        addButton("layouts", tour::say("Layout", "分屏"), [this] { showLayouts(); });
        addButton("fullScreen", tour::say("Full screen", "全屏"), [this] { videoArea()->onFullScreen(); });

        connect(&manager(), &VideoManager::signalRetryPreview, this,
                [](const QString &id, int index) { manager().restartPreview(manager().attachDevice(id, index)); });
        connect(&m_frameTimer, &QTimer::timeout, this, &WallPage::drawFrames);
        m_frameTimer.start(150);
    }

    ~WallPage() override
    {
        xcb_disconnect(m_connection);
        manager().shutDown();
        releaseSharedObjects();
    }

    void drawFrames()
    {
        for (int index = 0; index < g_wallWindowCount; ++index) {
            if (manager().getVideoCtrlAdapter(index)->isPlaying(VIDEO_MODE_LIVE))
                draw(m_players->target(QString("w%1").arg(index)));
        }
        if (manager().getVideoCtrlAdapter(0)->isPlaying(VIDEO_MODE_PLAYBACK))
            draw(m_players->target("p0"));
        std::free(xcb_get_input_focus_reply(m_connection, xcb_get_input_focus(m_connection), nullptr));
    }

private:
    void paintEvent(QPaintEvent *) override { QPainter(this).fillRect(rect(), Qt::white); }

    void draw(const PlayTarget &target)
    {
        auto *geometry = xcb_get_geometry_reply(m_connection, xcb_get_geometry(m_connection, target.window), nullptr);
        if (!geometry)
            return;
        QImage frame(geometry->width, geometry->height, QImage::Format_RGB32);
        const auto depth = geometry->depth;
        std::free(geometry);

        const int scene = target.deviceId.toInt() % footage::sceneCount;
        if (m_scenes[scene].isNull())
            m_scenes[scene].loadFromData(QByteArray::fromStdString(footage::still(footage::Scene(scene))));
        const QImage picture = m_scenes[scene].scaled(frame.size(), Qt::KeepAspectRatio, Qt::SmoothTransformation);
        frame.fill(Qt::black);
        QPainter(&frame).drawImage(frame.rect().center() - picture.rect().center(), picture);

        const xcb_gcontext_t context = xcb_generate_id(m_connection);
        xcb_create_gc(m_connection, context, target.window, 0, nullptr);
        xcb_put_image(m_connection, XCB_IMAGE_FORMAT_Z_PIXMAP, target.window, context, frame.width(), frame.height(), 0,
                      0, 0, depth, frame.sizeInBytes(), frame.constBits());
        xcb_free_gc(m_connection, context);
    }

    void showLayouts()
    {
        if (!m_layouts)
            m_layouts = new WgtSplitCustomScreenMode(wgt_VideoFunction);
        m_layouts->refreshSplitModes();
        m_layouts->move(wgt_VideoFunction->mapToGlobal(wgt_VideoFunction->rect().topRight()) -
                        QPoint(m_layouts->width() + 2, m_layouts->height()));
        m_layouts->show();
    }

    void showDownload()
    {
        auto *frame = new WgtModalBase<WgtVideoDownload>(this);
        frame->content()->setStartDateTime(QDateTime::currentDateTime().addSecs(-3600).toOffsetFromUtc(8 * 3600));
        ShowOverlayOn(frame, this);
    }

    const std::shared_ptr<FakePlayers> m_players;
    xcb_connection_t *const m_connection = xcb_connect(nullptr, nullptr);
    std::array<QImage, footage::sceneCount> m_scenes;
    QTimer m_frameTimer;
    WgtSplitCustomScreenMode *m_layouts = nullptr;
};

std::shared_ptr<FakePlayers> players;
WallPage *page = nullptr;

QWidget *openWall()
{
    const QStringList places = tour::say("Entrance,Till,Shop floor,Kitchen,Stockroom,Car park,Office,Yard",
                                         "入口,收银台,卖场,后厨,仓库,停车场,办公室,院子")
                                   .split(',');
    players = FakePlayers::install();
    for (int number = 0; number < g_wallWindowCount; ++number) {
        FakePlayers::addDevice(cameraId(number), number / 2 % 4,
                               QString("%1 %2").arg(places[number % places.size()]).arg(number / places.size() + 1));
    }
    const auto first = DeviceMgr::GetInstance()->GetDevice(cameraId(0));
    first->latitude = 31.23042;
    first->longitude = 121.4737;
    qv::SetCurUserId("7");
    QvDataCore::GetInstance()->setShowLatitude(true);
    GlobalObj::GetInstance()->InitTables();
    manager().initAdapters();
    return page = new WallPage(players);
}

void play(int first, int last)
{
    tour::inGui([&] {
        for (int index = first; index <= last; ++index)
            manager().requestPreview(cameraId(index), index);
    });
}

void waitForPictures(tour::Person &person, int count)
{
    person.waitUntil(QString("%1 windows show a picture").arg(count), [count] {
        const auto items = page->videoArea()->findChildren<QWidget *>("wgt_Cover");
        return std::count_if(items.begin(), items.end(), [](QWidget *cover) {
                   return cover->isHidden() && cover->parentWidget()->isVisible();
               }) == count;
    });
    person.settle();
    tour::inGui([] { page->drawFrames(); });
}

// Qt calls a widget visible even when a player's window covers it, so look at the screen.
void waitUntilAboveVideo(tour::Person &person, const QString &name, QRgb colour)
{
    const QPoint corner = person.ask<QWidget>(name, [](QWidget &widget) {
        return widget.mapToGlobal({2, widget.height() - 3});
    });
    person.waitUntil(name + " lies above the video", [&] {
        return page->screen()->grabWindow(0, corner.x(), corner.y(), 1, 1).toImage().pixel(0, 0) == colour;
    });
}

QString deviceIn(int index)
{
    return manager().getVideoCtrlAdapter(index)->getDeviceId(VIDEO_MODE_LIVE);
}

void watchLive(tour::Person &person)
{
    person.step("the empty wall");
    person.see("wgt_Video3");

    person.step("the layouts");
    person.click("layouts");
    person.see("pBtn_Layout3");

    person.step("windows play, load, stall and fail");
    person.click("pBtn_Layout3");
    players->silentDevices = {cameraId(4)};
    players->refreshResults = {{cameraId(5), PLAY_ERROR_OFFLINE}};
    play(0, 6);
    waitForPictures(person, 5);
    players->report("w3", PLAY_STATUS_BUFFERING);
    person.click("wgt_Video0");
    tour::inGui([] {
        manager().setMute(false, VIDEO_MODE_LIVE, 0);
        manager().getVideoCtrlAdapter(0)->startRecord(VIDEO_MODE_LIVE);
    });
    person.waitUntil("it records", [] { return manager().getVideoCtrlAdapter(0)->isRecording(VIDEO_MODE_LIVE); });
    person.see("wgt_Video0/wgt_BottomBar");
    waitUntilAboveVideo(person, "wgt_Video3/lab_Stall", wall::bar);
    waitUntilAboveVideo(person, "wgt_Video4/wgt_Cover", wall::busyWindow);

    person.step("one window is retried and two are swapped");
    players->refreshResults = QMap<QString, int>();
    person.click("wgt_Video5/pBtn_Retry");
    person.drag("wgt_Video1", {{100, 100}, {140, 110}, {450, 120}, {500, 120}});
    person.waitUntil("the devices have changed places", [] { return deviceIn(1) == "2" && deviceIn(2) == "1"; });
    waitForPictures(person, 6);

    person.step("a window is shown alone");
    person.doubleClick("wgt_Video2");
    person.wheel("wgt_Video2", 1);
    person.waitUntil("the picture is zoomed", [] { return !players->calls("w2 zoom 1.25").isEmpty(); });
    waitForPictures(person, 1);

    person.step("a custom layout is designed");
    person.doubleClick("wgt_Video2");
    person.click("layouts");
    person.click("pBtn_Layout201");
    person.drag("wgt_Canvas", {{40, 40}, {150, 100}, {300, 180}});

    person.step("the custom layout is shown");
    person.click("pBtn_Confirm");
    waitForPictures(person, 5);
    person.click("layouts");
    person.see("pBtn_Edit");

    person.step("64 windows");
    person.click("pBtn_Edit");
    person.click({"wgt_Canvas", QPoint(40, 40)});
    for (const char *field : {"spin_Rows", "spin_Columns"})
        person.wheel(field, 5);
    person.click("pBtn_Confirm");
    players->refreshResults = {{cameraId(20), PLAY_ERROR_OFFLINE}};
    play(7, 63);
    waitForPictures(person, 62);

    person.step("full screen");
    const int starts = players->calls("start").size();
    person.click("fullScreen");
    waitUntilAboveVideo(person, "pBtn_ExitFullScreen", qRgb(0x2B, 0x36, 0x44));
    waitForPictures(person, 62);

    person.step("back from full screen");
    person.press(Qt::Key_Escape);
    person.waitUntil("the wall is back", [] { return page->videoArea()->window() == page; });
    waitForPictures(person, 62);
    EXPECT_EQ(players->calls("start").size(), starts) << "the players have kept their windows";
}

void watchRecordings(tour::Person &person)
{
    const QDateTime now = QDateTime::currentDateTime();
    const auto start = [&] {
        manager().setVideoMode(VIDEO_MODE_PLAYBACK);
        manager().startPlayback(cameraId(5), now, true);
    };

    person.step("there is no recording");
    tour::inGui(start);
    person.see("wgt_Playback/pBtn_Retry");

    person.step("a period is chosen for download");
    players->cloudSections = {{0, now.addSecs(60).toMSecsSinceEpoch(), 0, 0, {}, 0}};
    tour::inGui(start);
    waitForPictures(person, 1);
    person.click("download");
    person.see("edit_Start");

    person.step("the download has been added");
    person.click("pBtn_Confirm");
    manager().getVideoCtrlAdapter(0)->updateDownloadVideoStatus(false, 0, 0);
    person.see("pBtn_GoTo");

    person.step("the playback has ended");
    players->report("p0", PLAY_STATUS_FINISHED);
    person.see("wgt_Playback/wgt_Cover");
}

} // namespace

static const tour::Stop videoWall("VideoWall", openWall, watchLive);
static const tour::Stop videoPlayback("VideoPlayback", openWall, watchRecordings);
