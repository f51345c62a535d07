/*
 * Judges the video wall by its pixels. The area of a window's cover is read from the X server, the
 * mark in the footage is decoded, and a window passes once four different frame numbers of its
 * camera's scene have been seen. The waiting functions run on the test's thread and evaluate their
 * conditions on the GUI thread through inGui(). When a wait for a camera fails, the message gains
 * the player's state and a comparison of the windows over a second.
 */
#include "support/Wall.h"

#include "support/Toolbar.h"
#include "support/WholeClient.h"

#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>
#include <video/wall/VideoCover.h>
#include <widgets/notices/JxToastDlg.h>

#include <Footage/FrameMark.h>
#include <PlatformDisplay/VideoWindow.h>

#include <QApplication>
#include <QDeadlineTimer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QSet>
#include <QStyle>
#include <QThread>
#include <QX11Info>

#include <algorithm>
#include <cstdlib>

#include <xcb/xcb.h>

namespace tour {

namespace {

footage::Scene sceneOf(const QString &camera)
{
    const QJsonDocument entry = QJsonDocument::fromJson(service().storedCamera(camera.toStdString()).c_str());
    return footage::sceneFor(entry["labels"][0].toInt(), entry["id"].toInt());
}

// On the GUI thread. QScreen::grabWindow() would read the screen, which stands still while the compositor is kept busy.
QImage contentOf(const QWidget &window, const QRect &place)
{
    // Qt counts in logical pixels, the X server in device pixels. At a scale of 1.5, 320x180 at
    // (100, 40) becomes 480x270 at (150, 60).
    const double scale = window.devicePixelRatioF();
    const QRect area((QPointF(place.topLeft()) * scale).toPoint(), place.size() * scale);
    xcb_connection_t *connection = QX11Info::connection();
    const auto request =
        xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, xcb_window_t(window.winId()), int16_t(area.x()),
                      int16_t(area.y()), uint16_t(area.width()), uint16_t(area.height()), ~0u);
    xcb_get_image_reply_t *reply = xcb_get_image_reply(connection, request, nullptr);
    if (!reply)
        return {};
    // The image only borrows the memory of the reply, so it has to be copied before the reply is
    // freed.
    const QImage image(xcb_get_image_data(reply), area.width(), area.height(), QImage::Format_RGB32);
    const QImage copy = image.copy();
    std::free(reply);
    return copy;
}

// On the GUI thread. The mark can be read only where a 16:9 image lies when it keeps its proportions.
std::optional<footage::FrameMark> shownFrame(const VideoCover &cover)
{
    const QWidget *window = cover.window();
    const QImage shown = contentOf(*window, {cover.mapTo(window, QPoint()), cover.size()});
    if (shown.isNull())
        return std::nullopt;
    // Of 480x300 pixels this takes the centred 480x270, which leaves margins of 15 above and
    // below.
    const QImage picture = shown.copy(QStyle::alignedRect(
        Qt::LeftToRight, Qt::AlignCenter, QSize(16, 9).scaled(shown.size(), Qt::KeepAspectRatio), shown.rect()));
    // Four pixels are allowed for rounding. With wider margins the corner lies outside the
    // picture, so a corner that is not black means that the picture is stretched or that something
    // covers it.
    const bool hasMargins = picture.width() + 4 < shown.width() || picture.height() + 4 < shown.height();
    if (hasMargins && shown.pixelColor(shown.rect().bottomRight()) != Qt::black)
        return std::nullopt;
    return footage::readMark(picture.bits(), picture.width(), picture.height(), picture.bytesPerLine());
}

std::string describeWindow(int window)
{
    const PlayState state = VideoManager::Instance()->getVideoCtrlAdapter(window)->playState(VIDEO_MODE_LIVE);
    return " It holds '" + state.deviceId.toStdString() + "' with status " + std::to_string(state.controls.playStatus) +
           " and error " + std::to_string(state.errorCode) + '.';
}

// Shows whether a single window has frozen, or the whole wall, or whether something covers the video.
std::string describeMovement(User &user, const Cameras &cameras)
{
    const auto frames = [&] {
        QMap<int, int> shown;
        for (const int window : cameras.keys()) {
            const VideoCover &cover = coverOf(user, window);
            const auto mark = inGui([&] { return shownFrame(cover); });
            // -1 stands for no readable mark. A window that is unreadable in both rounds therefore
            // counts as standing still, and is listed as unreadable.
            shown[window] = mark ? mark->number : -1;
        }
        return shown;
    };
    // If this count grows while the windows stand still, the players draw but their pictures do
    // not reach the screen.
    const quint64 drawnBefore = display::shownFrameCount();
    const QMap<int, int> before = frames();
    QThread::msleep(1000);
    const QMap<int, int> after = frames();
    const quint64 drawn = display::shownFrameCount() - drawnBefore;
    QStringList still;
    for (const int window : cameras.keys()) {
        if (before[window] == after[window])
            still << QString::number(window) + (after[window] < 0 ? " (unreadable)" : "");
    }
    return " Windows that stand still: " + (still.isEmpty() ? "none" : still.join(", ").toStdString()) +
           ". Frames that the players have drawn meanwhile: " + std::to_string(drawn) + '.';
}

} // namespace

void waitForCameras(User &user, const Cameras &cameras)
{
    for (auto camera = cameras.begin(); camera != cameras.end(); ++camera) {
        const VideoCover &cover = coverOf(user, camera.key());
        const footage::Scene scene = sceneOf(*camera);
        // A set, because the same frame is often seen twice: looks at 57, 57, 58, 59, 59 and 60
        // give four numbers and end the wait. Marks of another scene are passed over, as a former
        // camera may still be showing.
        QSet<int> frames;
        int looks = 0;
        try {
            waitLong(user, QString("window %1 shows moving pictures of %2").arg(camera.key()).arg(*camera), [&] {
                ++looks;
                if (const auto mark = shownFrame(cover); mark && mark->scene == scene)
                    frames << mark->number;
                return frames.size() > 3;
            });
        } catch (const TestError &error) {
            // Few looks point to a busy GUI thread, many looks without frames to a missing or
            // wrong picture.
            throw TestError(error.what() + describeWindow(camera.key()) +
                            " Frames seen: " + std::to_string(frames.size()) + " in " + std::to_string(looks) +
                            " looks." + describeMovement(user, cameras));
        }
    }
}

const Cameras &sixteenCameras()
{
    // One static object, so that begin() and end() from separate calls belong to the same map.
    static const Cameras cameras{{0, "WW24011101"},  {1, "WW24011102"},  {2, "WW24011103"},  {3, "WW24011104"},
                                 {4, "WW24011105"},  {5, "WW24011201"},  {6, "WW24011202"},  {7, "WW24014001"},
                                 {8, "WW24014002"},  {9, "WW24012105"},  {10, "WW24012204"}, {11, "WW24011107"},
                                 {12, "WW24012104"}, {13, "WW24014004"}, {14, "WW24011304"}, {15, "WW24013104"}};
    return cameras;
}

void watchSixteenCameras(User &user)
{
    useToolbar(user, "pBtn_Split");
    user.click("pBtn_Layout4");
    user.moveTo("lineEdit_search"); // a window under the pointer would show its bars
    inGui([] {
        for (auto camera = sixteenCameras().begin(); camera != sixteenCameras().end(); ++camera)
            VideoManager::Instance()->requestPreview(*camera, camera.key());
    });
    waitForCameras(user, sixteenCameras());
}

// Runs out quietly and leaves the verdict to waitUntil(). The condition is evaluated again there,
// so it must stay true once it has been: the set of frames in waitForCameras() only grows.
void waitLong(User &user, const QString &expectation, const std::function<bool()> &holds, int seconds)
{
    for (const QDeadlineTimer deadline(seconds * 1000); !deadline.hasExpired() && !inGui(holds);)
        QThread::msleep(20);
    user.waitUntil(expectation, holds);
}

// The windows are listed anew at each look, since a toast may come and go meanwhile. A part of its
// text suffices.
void waitForToast(User &user, const QString &text)
{
    waitLong(user, "a notice says: " + text, [&] {
        const QWidgetList windows = QApplication::topLevelWidgets();
        return std::any_of(windows.begin(), windows.end(), [&](const QWidget *window) {
            const auto *toast = qobject_cast<const JxToastDlg *>(window);
            return toast && toast->isVisible() && toast->text().contains(text);
        });
    });
}

VideoCover &coverOf(User &user, int window)
{
    return *user.withWidget<QWidget>(QString("wgt_Video%1").arg(window),
                                     [](QWidget &item) { return item.findChild<VideoCover *>(); });
}

} // namespace tour
