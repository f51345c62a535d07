#include "core/QvCore.h"
#include "pages/recordings/WgtPlayBack.h"
#include "pages/recordings/clips/QVideoTimeBar.h"
#include "video/tests/WallTest.h"

#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>

namespace {

const QDateTime clipStart(QDate(2024, 5, 1), QTime(8, 0));

class ClipWindow : public WallTest
{
protected:
    void open() { clip.startPlay("a", "2024-05-01 08:00:00", "2024-05-01 08:00:30"); }
    void report(int seconds) { clip.updateTimeline(clipStart.addSecs(seconds).toMSecsSinceEpoch(), -1); }

    std::string state() const
    {
        return (playButton->property("status").toString() + ' ' + clip.findChild<QLabel *>("labelTimeProgress")->text())
            .toStdString();
    }

    WgtPlayBack clip;
    QPushButton *const playButton = clip.findChild<QPushButton *>("pBtnVideoStatus");
};

TEST_F(ClipWindow, FollowsThePositionToTheEnd)
{
    open();
    for (const int outside : {-1, 31})
        report(outside);
    EXPECT_EQ(state(), "play 00:00:00 / 00:00:30");
    report(29);
    playButton->click();
    open();
    EXPECT_EQ(state(), "pause 00:00:29 / 00:00:30") << "the open clip is not restarted";
    playButton->click();
    report(31);
    EXPECT_EQ(state(), "replay 00:00:30 / 00:00:30");

    clip.show();
    emit QvCore::GetInstance()->signalLogout();
    EXPECT_FALSE(clip.isVisible());
    open();
    EXPECT_EQ(state(), "play 00:00:00 / 00:00:30");
}

TEST(TimeBar, SeeksToThePressedSecond)
{
    QVideoTimeBar bar;
    bar.resize(300, 6);
    bar.setTimeRange(clipStart, clipStart.addSecs(30));
    QSignalSpy seeks(&bar, &QVideoTimeBar::signalCurrentPlaryTimeChange);
    for (const auto &[x, second] : {std::pair(0, 0), {155, 15}, {299, 29}}) {
        QTest::mouseClick(&bar, Qt::LeftButton, {}, {x, 3});
        EXPECT_EQ(clipStart.secsTo(seeks.takeLast().first().toDateTime()), second);
    }
}

} // namespace
