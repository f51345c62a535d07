/*
 * Opens the time, date and file pickers as a user would and checks what they show and return. The
 * picker tests find inner widgets by object name, drive them with clicks, keys, wheel or scroll
 * bar values, and compare the text, date or signal that results. A few set state that outlives a
 * single widget, such as the device's UTC offset, the playback device source and the language, so
 * each of these sets what it needs before it builds its picker. The file picker tests run nested
 * dialogs, which timers or the two helper objects have to answer, as the calls return only after
 * the dialogs end.
 */
#include "records/DeviceInfo.h"
#include "records/DeviceMgr.h"
#include "widgets/frames/WgtPopup.h"
#include "widgets/pickers/FilePickers.h"
#include "widgets/pickers/QCalendarDateTimeEdit.h"
#include "widgets/pickers/QCalendarDateWidget.h"
#include "widgets/pickers/QCalendarTimeEdit.h"
#include "widgets/pickers/QvNumberEdit.h"
#include "widgets/pickers/QvTimeEditor.h"
#include "widgets/tests/FileDialogs.h"
#include "widgets/tests/MessageBoxes.h"
#include "widgets/theme/ClientStyle.h"
#include "widgets/theme/Theme.h"

#include <QApplication>
#include <QLabel>
#include <QListView>
#include <QProxyStyle>
#include <QPushButton>
#include <QScreen>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTableView>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

namespace {

// Clicks near the top left corner, away from an icon inside the field. The result is null if the
// click opened no popup, and it must be fetched right after the click, while the popup is still
// the active one.
QWidget *open(QLineEdit &edit)
{
    edit.show();
    QTest::mouseClick(&edit, Qt::LeftButton, {}, {5, 5});
    return QApplication::activePopupWidget();
}

// The lists scroll by pixels, at 35 a row, so the bar's value divided by 35 is the chosen number:
// 280 is hour 8. The name must exist, since the result of findChild is dereferenced.
QScrollBar *column(const QWidget *popup, const char *name)
{
    return popup->findChild<QListView *>(name)->verticalScrollBar();
}

void click(const QWidget *owner, const char *name)
{
    owner->findChild<QPushButton *>(name)->click();
}

} // namespace

// The text follows each scroll at once, while Cancel has to bring back the text from before the
// popup opened.
TEST(TimeEdit, FollowsTheListsAndGoesBackOnCancel)
{
    QCalendarTimeEdit edit;
    edit.setText("08:30:15");
    const QWidget *popup = open(edit);
    EXPECT_EQ(column(popup, "listViewHour")->value(), 280);
    EXPECT_EQ(column(popup, "listViewSecond")->value(), 525);

    QScrollBar *minutes = column(popup, "listViewMinute");
    // 10 pixels past row 30 is less than half a row, so the list snaps back to 1050. The 30 pixels
    // below are more than half and lead to row 31.
    minutes->setValue(1050 + 10);
    EXPECT_EQ(minutes->value(), 1050);
    minutes->setValue(1050 + 30);
    EXPECT_EQ(edit.text(), "08:31:15");
    // The scroll bar limits this to its maximum, which is the last hour.
    column(popup, "listViewHour")->setValue(10000);
    EXPECT_EQ(edit.text(), "23:31:15");

    click(popup, "pBScrollCancel");
    EXPECT_EQ(edit.text(), "08:30:15");
    EXPECT_FALSE(popup->isVisible());
}

TEST(TimeEdit, KeepsAShorterFormat)
{
    QCalendarTimeEdit edit;
    edit.setTimeColumns(false, 24, 60, 0);
    EXPECT_EQ(edit.text(), "00:00");
    edit.setText("07:45");
    // Only the hour list moves, to 9 * 35 = 315. The 45 must have come from the text when the
    // popup opened.
    column(open(edit), "listViewHour")->setValue(9 * 35);
    EXPECT_EQ(edit.text(), "09:45");
}

TEST(DateTimeEdit, OpensUpwardsAtTheBottomAndLimitsTheDateThroughItsIcon)
{
    QCalendarDateTimeEdit edit;
    // The field ends 11 pixels above the bottom of the available area, which leaves no room for a
    // popup below it.
    edit.setGeometry(100, edit.screen()->availableGeometry().bottom() - 40, 200, 30);
    QWidget *popup = open(edit);
    // QRect::bottom() is the last row inside the popup, so the row after it has to be the field's
    // first.
    EXPECT_EQ(popup->geometry().bottom() + 1, edit.geometry().top());

    const auto *calendar = popup->findChild<QCalendarWidget *>();
    EXPECT_GT(calendar->maximumDate(), QDate::currentDate());
    popup->hide();
    // The same calendar serves both ways of opening: a click on the field allows later days, and
    // one on the icon ends the range today.
    click(&edit, "calendarIcon");
    EXPECT_EQ(calendar->maximumDate(), QDate::currentDate());
}

TEST(DateTimeEdit, ReachesTodayThoughItsIconWasClickedOnAnEarlierDay)
{
    QCalendarDateTimeEdit edit;
    QWidget *popup = open(edit);
    auto *calendar = popup->findChild<QCalendarWidget *>();
    const QDate today = QDate::currentDate();
    // Stands for an icon click made yesterday. QCalendarWidget limits a selected date to its
    // maximum, so today can be reached only if the field raises that limit first.
    calendar->setMaximumDate(today.addDays(-1));
    edit.setDateTime(QDateTime::currentDateTime());
    EXPECT_EQ(calendar->selectedDate(), today);

    popup->hide();
    // Sets the old limit again, as setDateTime() has just raised it, to test the button
    // separately.
    calendar->setMaximumDate(today.addDays(-1));
    open(edit);
    click(popup, "CalendarNowBtn");
    EXPECT_EQ(calendar->selectedDate(), today);
}

TEST(DatePicker, TakesADayByDoubleClickAndByReturn)
{
    WgtPopup<QCalendarDateWidget> dates;
    QCalendarDateTimeEdit edit;
    QStringList picked;
    // The bare calendar only emits the signal, so the handler closes its popup. The date and time
    // field closes its own.
    QObject::connect(dates.content(), &QCalendarDateWidget::signalSetCalendarTime, [&](const QDateTime &time) {
        dates.hide();
        picked << time.toString("yyyy-MM-dd");
    });

    const auto pick = [](QWidget *popup, Qt::Key key) {
        auto *grid = popup->findChild<QTableView *>("qt_calendar_calendarview");
        // 12 March 2024 is a Tuesday, so the 13th is one column to the right in the same row.
        const QPoint nextDay = grid->visualRect(grid->currentIndex()).center() + QPoint(grid->columnWidth(1), 0);
        QCursor::setPos(grid->viewport()->mapToGlobal(nextDay));
        QTest::mouseClick(grid->viewport(), Qt::LeftButton, {}, nextDay);
        // A single click selects the day but must not close the popup yet.
        EXPECT_TRUE(popup->isVisible());
        if (key == 0)
            QTest::mouseDClick(grid->viewport(), Qt::LeftButton, {}, nextDay);
        else
            QTest::keyClick(popup->windowHandle(), key);
        EXPECT_FALSE(popup->isVisible());
    };
    // The key 0 stands for a double click. Both ways run on the bare calendar and on the field,
    // where the time 08:30 must survive the new date.
    for (const auto key : {Qt::Key(0), Qt::Key_Return}) {
        dates.content()->setSelectedDate({2024, 3, 12});
        dates.show();
        pick(&dates, key);
        edit.setDateTime({{2024, 3, 12}, {8, 30}});
        pick(open(edit), key);
        EXPECT_EQ(edit.text(), "2024-03-13 08:30:00");
    }
    EXPECT_EQ(picked, (QStringList{"2024-03-13", "2024-03-13"}));
}

// Some desktops open files by a single click.
TEST(DatePicker, StaysOpenAfterAClickOnAnyDesktop)
{
    // Imitates such a desktop by answering the hint with true, whatever the real platform says.
    struct DesktopStyle : QProxyStyle
    {
        int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                      QStyleHintReturn *data) const override
        {
            return hint == SH_ItemView_ActivateItemOnSingleClick || QProxyStyle::styleHint(hint, option, widget, data);
        }
    };
    // Declared before the calendar so that it is destroyed after it: setStyle() does not take
    // ownership. The base style, by contrast, belongs to the proxy.
    ClientStyle style;
    style.setBaseStyle(new DesktopStyle);
    QCalendarDateWidget calendar;
    auto *grid = calendar.findChild<QTableView *>("qt_calendar_calendarview");
    grid->setStyle(&style);
    calendar.setSelectedDate({2024, 3, 12});
    calendar.show();
    const QSignalSpy picked(&calendar, &QCalendarDateWidget::signalSetCalendarTime);
    const QPoint nextDay = grid->visualRect(grid->currentIndex()).center() + QPoint(grid->columnWidth(1), 0);
    QTest::mouseClick(grid->viewport(), Qt::LeftButton, {}, nextDay);
    EXPECT_EQ(calendar.selectedDate(), QDate(2024, 3, 13));
    EXPECT_TRUE(picked.isEmpty());
}

TEST(DatePicker, UsesTheTimeZoneOfTheDeviceThatPlaysBack)
{
    // The device keeps minutes and QDateTime reports seconds: -300 minutes are the -18000 seconds
    // expected below.
    DeviceMgr::Instance()->GetDevice("camera")->GetDeviceInfoPtr()->detail.utcOffsetMinutes = -5 * 60;
    for (const auto &[device, offset] : {std::pair{"camera", -5 * 3600}, {"", 0}}) {
        // The source is set on the class, before the picker exists. The lambda copies `device`
        // under a new name because C++17 cannot capture a structured binding.
        QCalendarDateWidget::setPlaybackDeviceSource([id = device] { return id; });
        QCalendarDateWidget picker;
        QSignalSpy picked(&picker, &QCalendarDateWidget::signalSetCalendarTime);
        picker.setSelectedDate({2024, 3, 15});
        click(&picker, "CalendarEnsureBtn");
        // Stops the test here, since the next lines index the first signal.
        ASSERT_EQ(picked.size(), 1);
        EXPECT_EQ(picked[0][0].toDateTime().date(), QDate(2024, 3, 15));
        EXPECT_EQ(picked[0][0].toDateTime().offsetFromUtc(), offset);
    }
}

TEST(DatePicker, FollowsTheLanguage)
{
    for (const auto &[chinese, caption] : {std::pair{true, "2024年6月"}, {false, "2024/6 "}}) {
        // Comes before the picker is built, so that it starts in this language. The page is then
        // May, and one step to the right gives June.
        applyLanguage(chinese);
        QCalendarDateWidget picker;
        picker.setCurrentPage(2024, 5);
        click(&picker, "CalendarRightMonthBtn");
        EXPECT_EQ(picker.findChild<QLabel *>("CalendarDataLabel")->text().toStdString(), caption);
        EXPECT_EQ(picker.locale().language() == QLocale::Chinese, chinese);
    }
}

TEST(TimeEditor, StepsWithinItsRanges)
{
    QvTimeEditor editor;
    auto *hours = editor.findChild<QvNumberEdit *>("lEdt_Hour");
    auto *minutes = editor.findChild<QvNumberEdit *>("lEdt_Min");
    // A new editor starts at 00:00, so the minutes are already at their lower end and must stay
    // there without wrapping to 59.
    click(hours, "pBtn_Increase");
    click(minutes, "pBtn_Decrease");
    EXPECT_EQ(editor.getTime(), QTime(1, 0));

    editor.setTime({23, 1, 9});
    click(hours, "pBtn_Increase");
    // A wheel notch is 120 units, so -360 makes three steps down. From minute 1 the first reaches
    // 0 and the others must change nothing.
    QWheelEvent threeDown({}, {}, {}, {0, -360}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(minutes, &threeDown);
    EXPECT_EQ(editor.getTime(), QTime(23, 0, 9));
}

TEST(FilePickers, SurviveTheDestructionOfTheirParent)
{
    auto *parent = new QWidget;
    // Fires once the dialog's own event loop runs, so the parent dies while pickFolder() is still
    // waiting. The timer is what deletes the parent.
    QTimer::singleShot(0, [=] { delete parent; });
    EXPECT_EQ(pickFolder(parent, "Save to", "/"), QString());
}

TEST(FilePickers, LeaveAlarmsUsableWhichCancelThem)
{
    QWidget client;
    client.show();
    QPushButton alarm;
    alarm.show();
    QObject::connect(&alarm, &QPushButton::clicked, cancelFileDialogs);
    QTimer clicks;
    // Goes through the window and not straight to the widget, so that Qt's check for modal dialogs
    // applies. A dialog that blocked the alarm would swallow these clicks.
    clicks.callOnTimeout([&] { QTest::mouseClick(alarm.windowHandle(), Qt::LeftButton, {}, alarm.rect().center()); });
    clicks.start(10);
    bool isStuck = false;
    // Ends the dialog if no click got through, so that the test fails and does not hang. With
    // `alarm` as context, the timer cannot fire after the locals are gone.
    QTimer::singleShot(5000, &alarm, [&] {
        isStuck = true;
        cancelFileDialogs();
    });
    EXPECT_EQ(pickFolder(&client, "Save to", "/"), QString());
    EXPECT_FALSE(isStuck);
}

TEST(FilePickers, CompleteANameWithoutSuffixAndAskBeforeTheyReplaceAFile)
{
    // The folder's own name has a dot, which must not be taken for the start of a file suffix.
    const QTemporaryDir folder(QDir::tempPath() + "/max.mustermann-XXXXXX");
    const auto pathOf = [&](const QString &name) { return folder.filePath(name); };
    FileDialogs dialogs;
    MessageBoxes boxes;
    const auto pick = [&](const QString &name) {
        dialogs.files = QStringList{pathOf(name)};
        const QString path = pickSavePath(nullptr, "Save", pathOf("code.png"), "Images (*.png *.jpg)", "png");
        return QFileInfo(path).fileName().toStdString();
    };
    // Only a suffix from the filter counts, in any case. "2026" and " 5" follow a dot but are part
    // of the name, so ".png" is added.
    for (const auto &[typed, saved] : {std::pair{"Records", "Records.png"},
                                       {"Records 28.12.2026", "Records 28.12.2026.png"},
                                       {"Store no. 5", "Store no. 5.png"},
                                       {"Records.PNG", "Records.PNG"},
                                       {"Records.jpg", "Records.jpg"}})
        EXPECT_EQ(pick(typed), saved);
    EXPECT_EQ(boxes.texts, QStringList());

    // Opening for writing creates the file. The typed "Records" has no suffix, so the question
    // shows that the check uses the completed name.
    QFile existing(pathOf("Records.png"));
    ASSERT_TRUE(existing.open(QIODevice::WriteOnly));
    EXPECT_EQ(pick("Records"), "Records.png");
    EXPECT_EQ(boxes.texts, QStringList{"Records.png already exists. Do you want to replace it?"});

    boxes.answer = "pBtn_Cancel";
    dialogs.proposedNames.clear();
    // The refusal leads back to the file dialog. Without a file to return, that second dialog
    // counts as cancelled, which ends the loop.
    boxes.beforeAnswer = [&] { dialogs.files.clear(); };
    EXPECT_EQ(pick("Records"), "");
    EXPECT_EQ(dialogs.proposedNames, (QStringList{"code.png", "Records.png"}))
        << "the operator can choose another name";
}
