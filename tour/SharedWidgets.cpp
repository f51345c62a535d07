/*
 * Tries the shared dialogs, notices and pickers on small pages of their own, without the client
 * around them. Each case pairs a function that builds a page with one that operates it, and the
 * two meet through object names. The page of notices stores the answer to its question as a
 * property for the tour to read. A semaphore lets the tour decide when the page's background job
 * ends.
 */
#include "support/Language.h"
#include "support/TestCase.h"

#include <widgets/FormParts.h>
#include <widgets/controls/JxPageNavigator.h>
#include <widgets/controls/SwitchButton.h>
#include <widgets/frames/QvFramelessDialog.h>
#include <widgets/frames/RunWithLoading.h>
#include <widgets/frames/WgtPopup.h>
#include <widgets/notices/CommonUi.h>
#include <widgets/notices/QvDlgQRCode.h>
#include <widgets/notices/WgtFilePathConfig.h>
#include <widgets/pickers/QCalendarDateTimeEdit.h>
#include <widgets/pickers/QCalendarDateWidget.h>
#include <widgets/pickers/QvTimeEditor.h>

#include <QApplication>
#include <QLabel>
#include <QPushButton>
#include <QSemaphore>

using tour::say;

namespace {

// Starts at zero, so the job blocks until the tour releases it. That keeps the loading window up
// for as long as the tour needs to examine it.
QSemaphore jobMayEnd;

QWidget *newPage(const QString &title)
{
    auto *page = form::named<QWidget>("page");
    page->setWindowTitle(title);
    page->resize(760, 480);
    return page;
}

void addButton(QBoxLayout *layout, const char *name, const QString &text, std::function<void()> action)
{
    auto *button = form::named<QPushButton>(name, text);
    // With the button as context, the connection ends when the button is destroyed.
    QObject::connect(button, &QPushButton::clicked, button, std::move(action));
    layout->addWidget(button, 0, Qt::AlignTop);
}

void waitUntilNothingIsModal(tour::User &user)
{
    user.waitUntil("the dialog closes", [] { return !QApplication::activeModalWidget(); });
    user.settle();
}

QWidget *openNotices()
{
    QWidget *page = newPage(say("Notices", "通知"));
    auto *row = form::row(page, 8, {20, 20, 20, 20});
    addButton(row, "remove", say("Remove", "移除"), [page] {
        const int result = ShowMessageBox(MessageWarning, say("Remove the camera", "移除摄像机"),
                                          say("The camera \"Front door\" leaves this branch. Its recordings are kept.",
                                              "摄像机“前门”将从本机构移除，录像会保留。"),
                                          page);
        // Stored before the early return, so the tour can read a refusal as well as a consent, and
        // can do so while the job is still running.
        page->setProperty("result", result);
        if (result != MessageConfirmed)
            return;
        // The job ends by itself after 10 seconds, so a tour that fails before the release does
        // not block the page for good.
        RunWithModalLoading(say("Removing...", "正在移除…"), page, [] { jobMayEnd.tryAcquire(1, 10000); });
        ShowToast(ToastDone, say("The camera has been removed from this branch", "已移除"), page, 2);
    });
    addButton(row, "restart", say("Restart", "重启"), [page] {
        // Holds up this handler until the tour hides the dialog or its time runs out; the tip
        // comes after that.
        ShowDlgWaiting(say("Restarting the camera...", "正在重启摄像机…"), 10000, page);
        ShowErrorTip(say("The camera does not respond", "摄像机无响应"), page);
    });
    addButton(row, "code", say("QR code", "二维码"), [page] {
        // May live on the stack because exec returns only when the dialog has closed.
        QvFramelessDialog<QvDlgQRCode> dialog(page);
        dialog.setResizable(false);
        dialog.content()->setQRCode("Shop network");
        MoveToCenterOf(&dialog, page);
        dialog.exec();
    });
    row->addStretch();
    return page;
}

void readNotices(tour::User &user)
{
    const auto result = [&] {
        return user.withWidget<QWidget>("page", [](auto &page) { return page.property("result"); });
    };
    user.step("a question");
    user.click("remove");
    user.waitFor("pBtn_Confirm");

    user.step("a job runs and Escape does nothing");
    user.press(Qt::Key_Escape);
    waitUntilNothingIsModal(user);
    // The first round ends with Escape, and the second is confirmed to start the job.
    EXPECT_EQ(result().toInt(), MessageCancelled);
    user.click("remove");
    user.click("pBtn_Confirm");
    user.waitFor("lab_PleaseWait");
    user.press(Qt::Key_Escape);
    // Waiting for the same label again checks that Escape has not closed the loading window.
    user.waitFor("lab_PleaseWait");
    EXPECT_EQ(result().toInt(), MessageConfirmed);

    user.step("a toast");
    // One release matches the one acquire, so the semaphore is back at zero afterwards.
    jobMayEnd.release();
    user.waitFor("label_text");

    user.step("waiting");
    // The toast is a window of its own, so the page must be the last one left.
    user.waitUntil("the toast closes",
                   [] { return !QApplication::activeModalWidget() && QApplication::topLevelWidgets().size() == 1; });
    user.click("restart");
    user.waitFor("lab_Action");

    user.step("a tip");
    tour::inGui(HideDlgWaiting);
    user.waitFor("QvTip");

    user.step("a QR code is dragged by its top row");
    waitUntilNothingIsModal(user);
    user.click("code");
    user.waitFor("lab_QRCode");
    user.settle();
    const auto left = [&] {
        return user.withWidget<QWidget>("QvDlgQRCode", [](auto &code) { return code.window()->x(); });
    };
    const int before = left();
    user.drag("wgt_Title", {{100, 20}, {130, 20}, {180, 20}});
    // The pointer moves 80 pixels to the right, but only the direction is checked, not the exact
    // distance.
    EXPECT_GT(left(), before);

    user.step("all is closed");
    user.click("pBtn_Close");
    waitUntilNothingIsModal(user);
}

QWidget *openPickers()
{
    QWidget *page = newPage(say("Pickers", "选择器"));
    auto *start = form::named<QCalendarDateTimeEdit>("start");
    start->setFixedWidth(190);
    // The tour changes the day and the minute; the hour and the second must come through
    // unchanged.
    start->setDateTime({{2024, 6, 12}, {8, 30, 15}});
    auto *time = new QvTimeEditor;
    time->setTime({22, 5, 9});
    auto *toggle = form::named<SwitchButton>("switch");
    toggle->setFixedSize(40, 20);
    toggle->setBgColor("#D9E0EB", "#26A5FF");
    toggle->setSliderColor(Qt::white, Qt::white);
    auto *path = new WgtFilePathConfig;
    path->setFilePath("/home/li/Videos");
    auto *pages = form::named<JxPageNavigator>("pages");
    pages->setMaxPage(20, 10);

    auto *row = form::row(nullptr, 16, {11, 0, 11, 0});
    for (QWidget *widget : std::initializer_list<QWidget *>{start, time, toggle})
        row->addWidget(widget);
    auto *dates = new WgtPopup<QCalendarDateWidget>(page, 5);
    // The popup does not close by itself when a day is confirmed, so the picker's signal hides it.
    QObject::connect(dates->content(), &QCalendarDateWidget::signalSetCalendarTime, dates, &QWidget::hide);
    addButton(row, "day", say("Day", "日期"), [page, dates] {
        // The popup is placed on the screen, so the point on the page has to be converted.
        dates->move(page->mapToGlobal({450, 60}));
        dates->show();
    });
    auto *column = form::column(page, 12, {12, 20, 12, 20});
    column->addLayout(row);
    column->addWidget(path, 1);
    column->addWidget(pages);
    return page;
}

void pick(tour::User &user)
{
    user.step("small controls");
    user.click("switch");
    user.click("lEdt_Hour/pBtn_Increase");
    user.wheel("lEdt_Min", -2);
    user.click("pBtn_right");
    // From 22:05:09, one increase gives hour 23 and two wheel steps down give minute 3.
    EXPECT_EQ(user.withWidget<QvTimeEditor>("QvTimeEditor", [](auto &editor) { return editor.getTime().toString(); }),
              "23:03:09");
    // One step to the right from page 10, where the page was set up.
    EXPECT_EQ(user.withWidget<JxPageNavigator>("pages", [](auto &pages) { return pages.currentPage(); }), 11);

    user.step("a date and a time are picked");
    user.click("start");
    user.click("qt_calendar_calendarview");
    // The day is read back because the click hits whatever day lies at that place in the month.
    const QDate date =
        user.withWidget<QCalendarWidget>("baseCalendar", [](auto &month) { return month.selectedDate(); });
    user.click("CalendarTimeEdit");
    user.click({"listViewMinute", QPoint(15, 140)});

    user.step("the field shows them");
    user.click("pBScrollConfirm");
    user.click("CalendarEnsureBtn");
    // Minute 31 was picked from the list; 8 and 15 are still those of 08:30:15.
    EXPECT_EQ(user.withWidget<QCalendarDateTimeEdit>("start", [](auto &edit) { return edit.getDateTime().toString(); }),
              QDateTime(date, {8, 31, 15}).toString());

    user.step("the date picker");
    user.click("day");
    user.click("CalendarLeftMonthBtn");
    user.click("qt_calendar_calendarview");

    user.step("a click outside closes a picker");
    user.click("CalendarEnsureBtn");
    user.click("start");
    user.waitFor("baseCalendar");
    // This point is on the page but outside the calendar, so the click has to close it without a
    // confirmation.
    user.click({"page", QPoint(700, 400)});
    user.waitUntil("the calendar closes", [] { return !QApplication::activePopupWidget(); });
}

} // namespace

static const tour::TestCase notices("Notices", openNotices, readNotices);
static const tour::TestCase pickers("Pickers", openPickers, pick);
