#include "guide/DeviceTree.h"
#include "guide/WholeClient.h"

#include <globals/GlobalObj.h>
#include <video/wall/VideoCover.h>

#include <Footage/FrameMark.h>
#include <Testbed/Relay.h>

#include <QDeadlineTimer>
#include <QScreen>
#include <QSet>
#include <QStyle>
#include <QThread>

// The whole client with its real players, on cameras of all four families.
namespace {

using testbed::StreamFault;
using tour::Person;

const char tree[] = "treeView_SelectOrg";

// The players' time-outs and the pause before a retry are as long as a person's usual patience.
void waitLong(Person &person, const QString &expectation, const std::function<bool()> &holds)
{
    for (const QDeadlineTimer deadline(20000); !deadline.hasExpired() && !tour::inGui(holds);)
        QThread::msleep(20);
    person.waitUntil(expectation, holds);
}

VideoCover &coverOf(Person &person, int window)
{
    return *person.ask<QWidget>(QString("wgt_Video%1").arg(window),
                                [](QWidget &item) { return item.findChild<VideoCover *>(); });
}

// The frame's mark can be read only where a 16:9 image lies when it keeps its proportions.
void waitForMovingPicture(Person &person, int window)
{
    const VideoCover &cover = coverOf(person, window);
    QSet<int> frames;
    waitLong(person, QString("window %1 shows a moving picture on black").arg(window), [&] {
        const QPoint corner = cover.mapToGlobal({});
        const QImage shown =
            cover.screen()->grabWindow(0, corner.x(), corner.y(), cover.width(), cover.height()).toImage();
        const QImage picture = shown.copy(QStyle::alignedRect(
            Qt::LeftToRight, Qt::AlignCenter, QSize(16, 9).scaled(shown.size(), Qt::KeepAspectRatio), shown.rect()));
        const auto mark = footage::readMark(picture.bits(), picture.width(), picture.height(), picture.bytesPerLine());
        const bool hasMargins = picture.width() + 4 < shown.width() || picture.height() + 4 < shown.height();
        if (mark && (!hasMargins || shown.pixelColor(shown.rect().bottomRight()) == Qt::black))
            frames << mark->number;
        return frames.size() > 3;
    });
}

void waitForMovingPictures(Person &person, std::initializer_list<int> windows = {0, 1, 2, 3})
{
    for (const int window : windows)
        waitForMovingPicture(person, window);
}

void waitForError(Person &person, int window, int code)
{
    const VideoCover &cover = coverOf(person, window);
    waitLong(person, "the window says what is wrong",
             [&] { return cover.isVisible() && cover.text() == GlobalObj::GetInstance()->GetPlayErrorText(code); });
}

void play(Person &person, const QString &branch, const QStringList &cameras)
{
    tour::openBranches(person, tree, {branch});
    for (const QString &camera : cameras)
        person.doubleClick(tour::row(person, tree, camera));
    person.click(tour::row(person, tree, branch));
}

void watchCameras(Person &person)
{
    tour::signIn(person);
    person.step("cameras of all four families play");
    // A wide panel leaves windows that are too high for the pictures.
    person.ask<QWidget>("m_pHomeMenuWidget", [](QWidget &panel) { panel.setMinimumWidth(600); });
    play(person, "140", {"WW24014001"});
    tour::openBranches(person, tree, {"110"});
    play(person, "113", {"WW24011304"});
    play(person, "111", {"WW24011101", "WW24011107"});
    waitForMovingPictures(person);

    person.step("full screen");
    person.click("pBtn_Zoom");
    person.moveTo("pBtn_ExitFullScreen");
    waitForMovingPictures(person);

    person.step("cameras send garbage and change their size");
    person.press(Qt::Key_Escape);
    person.moveTo(tree);
    tour::service().relay().addFault("WW24014001", {StreamFault::Garbage});
    tour::service().relay().addFault("WW24011101", {StreamFault::Resize});
    waitForMovingPictures(person);

    person.step("one camera is offline and another stalls");
    tour::service().addFault("live/WW24011204.flv", {testbed::Fault::Stall, 60000});
    play(person, "112", {"WW24011204"});
    person.click("wgt_Video1");
    play(person, "111", {"WW24011106"});
    waitForError(person, 1, PLAY_ERROR_OFFLINE);
    waitForError(person, 3, PLAY_ERROR_ENGINE_BASE + 60007);

    person.step("the stalled camera comes back by itself");
    waitForMovingPictures(person, {0, 2, 3});
}

} // namespace

static const tour::Stop liveCameras("LiveCameras", watchCameras);
