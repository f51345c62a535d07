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
    QObject::connect(button, &QPushButton::clicked, button, std::move(action));
    layout->addWidget(button, 0, Qt::AlignTop);
}

void waitUntilNothingIsModal(tour::Person &person)
{
    person.waitUntil("the dialog closes", [] { return !QApplication::activeModalWidget(); });
    person.settle();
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
        page->setProperty("result", result);
        if (result != MessageConfirmed)
            return;
        RunWithModalLoading(say("Removing...", "正在移除…"), page, [] { jobMayEnd.tryAcquire(1, 10000); });
        ShowToast(ToastDone, say("The camera has been removed from this branch", "已移除"), page, 2);
    });
    addButton(row, "restart", say("Restart", "重启"), [page] {
        ShowDlgWaiting(say("Restarting the camera...", "正在重启摄像机…"), 10000, page);
        ShowErrorTip(say("The camera does not respond", "摄像机无响应"), page);
    });
    addButton(row, "code", say("QR code", "二维码"), [page] {
        QvFramelessDialog<QvDlgQRCode> dialog(page);
        dialog.setResizable(false);
        dialog.content()->setQRCode("Shop network");
        MoveToCenterOf(&dialog, page);
        dialog.exec();
    });
    row->addStretch();
    return page;
}

void readNotices(tour::Person &person)
{
    const auto result = [&] { return person.ask<QWidget>("page", [](auto &page) { return page.property("result"); }); };
    person.step("a question");
    person.click("remove");
    person.see("pBtn_Confirm");

    person.step("a job runs and Escape does nothing");
    person.press(Qt::Key_Escape);
    waitUntilNothingIsModal(person);
    EXPECT_EQ(result().toInt(), MessageCancelled);
    person.click("remove");
    person.click("pBtn_Confirm");
    person.see("lab_PleaseWait");
    person.press(Qt::Key_Escape);
    person.see("lab_PleaseWait");
    EXPECT_EQ(result().toInt(), MessageConfirmed);

    person.step("a toast");
    jobMayEnd.release();
    person.see("label_text");

    person.step("waiting");
    person.waitUntil("the toast closes",
                     [] { return !QApplication::activeModalWidget() && QApplication::topLevelWidgets().size() == 1; });
    person.click("restart");
    person.see("lab_Action");

    person.step("a tip");
    tour::inGui(HideDlgWaiting);
    person.see("QvTip");

    person.step("a QR code is dragged by its top row");
    waitUntilNothingIsModal(person);
    person.click("code");
    person.see("lab_QRCode");
    person.settle();
    const auto left = [&] { return person.ask<QWidget>("QvDlgQRCode", [](auto &code) { return code.window()->x(); }); };
    const int before = left();
    person.drag("wgt_Title", {{100, 20}, {130, 20}, {180, 20}});
    EXPECT_GT(left(), before);

    person.step("all is closed");
    person.click("pBtn_Close");
    waitUntilNothingIsModal(person);
}

QWidget *openPickers()
{
    QWidget *page = newPage(say("Pickers", "选择器"));
    auto *start = form::named<QCalendarDateTimeEdit>("start");
    start->setFixedWidth(190);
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
    QObject::connect(dates->content(), &QCalendarDateWidget::signalSetCalendarTime, dates, &QWidget::hide);
    addButton(row, "day", say("Day", "日期"), [page, dates] {
        dates->move(page->mapToGlobal({450, 60}));
        dates->show();
    });
    auto *column = form::column(page, 12, {12, 20, 12, 20});
    column->addLayout(row);
    column->addWidget(path, 1);
    column->addWidget(pages);
    return page;
}

void pick(tour::Person &person)
{
    person.step("small controls");
    person.click("switch");
    person.click("lEdt_Hour/pBtn_Increase");
    person.wheel("lEdt_Min", -2);
    person.click("pBtn_right");
    EXPECT_EQ(person.ask<QvTimeEditor>("QvTimeEditor", [](auto &editor) { return editor.getTime().toString(); }),
              "23:03:09");
    EXPECT_EQ(person.ask<JxPageNavigator>("pages", [](auto &pages) { return pages.currentPage(); }), 11);

    person.step("a date and a time are picked");
    person.click("start");
    person.click("qt_calendar_calendarview");
    const QDate date = person.ask<QCalendarWidget>("baseCalendar", [](auto &month) { return month.selectedDate(); });
    person.click("CalendarTimeEdit");
    person.click({"listViewMinute", QPoint(15, 140)});

    person.step("the field shows them");
    person.click("pBScrollConfirm");
    person.click("CalendarEnsureBtn");
    EXPECT_EQ(person.ask<QCalendarDateTimeEdit>("start", [](auto &edit) { return edit.getDateTime().toString(); }),
              QDateTime(date, {8, 31, 15}).toString());

    person.step("the date picker");
    person.click("day");
    person.click("CalendarLeftMonthBtn");
    person.click("qt_calendar_calendarview");

    person.step("a click outside closes a picker");
    person.click("CalendarEnsureBtn");
    person.click("start");
    person.see("baseCalendar");
    person.click({"page", QPoint(700, 400)});
    person.waitUntil("the calendar closes", [] { return !QApplication::activePopupWidget(); });
}

} // namespace

static const tour::TestCase notices("Notices", openNotices, readNotices);
static const tour::TestCase pickers("Pickers", openPickers, pick);
