/*
 * Types into date and time fields under ClientStyle, which equips them for typing, and checks the
 * resulting text. choosePart() first puts the cursor or selection where a user would, then type()
 * sends a string of keys in which some characters stand for special keys. The large test runs a
 * table of such cases, each on a new field that starts at 2026-12-27 20:40:15, so whatever a case
 * does not type shows up as part of that value. The fixture's tests share the same start value but
 * use one field each.
 */
#include "widgets/theme/ClientStyle.h"

#include <QClipboard>
#include <QDateTimeEdit>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QTest>

#include <gtest/gtest.h>

#include <map>

namespace {

enum Start { ByTab, SelectAll, Click, DoubleClick };

// `character` is the index of the one that a click hits.
void choosePart(QDateTimeEdit &field, Start start, int character)
{
    // The field may have the focus already, and setting it again would send no event. It has to
    // lose it first.
    if (start == ByTab) {
        field.clearFocus();
        field.setFocus(Qt::TabFocusReason);
    }
    if (start == SelectAll)
        QTest::keyClick(&field, Qt::Key_A, Qt::ControlModifier);
    if (start != Click && start != DoubleClick)
        return;
    // Finds the character's centre by placing the cursor before and after it and averaging both
    // positions, so `character` must be less than the text's length. The click then moves the
    // cursor again.
    auto *line = field.findChild<QLineEdit *>();
    const auto left = [&](int position) {
        line->setCursorPosition(position);
        return line->inputMethodQuery(Qt::ImCursorRectangle).toRect().center();
    };
    const QPoint middle = (left(character) + left(character + 1)) / 2;
    QTest::mouseClick(line, Qt::LeftButton, {}, middle);
    if (start == DoubleClick) {
        QTest::mouseDClick(line, Qt::LeftButton, {}, middle);
        QTest::mouseRelease(line, Qt::LeftButton, {}, middle);
    }
}

// '<' stands for Backspace, '^' for the Up key, '>' for Tab, 'h' for Home and 'v' for Ctrl+V.
void type(QDateTimeEdit &field, const QString &keys)
{
    for (const QChar key : keys) {
        static const std::map<QChar, Qt::Key> others{
            {'<', Qt::Key_Backspace}, {'^', Qt::Key_Up}, {'>', Qt::Key_Tab}, {'h', Qt::Key_Home}};
        // These characters are looked up first and so cannot be typed as themselves.
        if (others.count(key)) {
            QTest::keyClick(&field, others.at(key));
        } else if (key == 'v') {
            QTest::keyClick(&field, Qt::Key_V, Qt::ControlModifier);
        } else if (key.unicode() < 128) {
            // Covers ASCII. The colon is sent with Shift, as on keyboards where it shares a key.
            QTest::keyClick(&field, key.toLatin1(), key == ':' ? Qt::ShiftModifier : Qt::NoModifier);
        } else {
            // Other characters, such as the full-width colon, arrive as text committed by an input
            // method and not as key presses.
            QInputMethodEvent event;
            event.setCommitString(key);
            QCoreApplication::sendEvent(&field, &event);
        }
    }
}

} // namespace

TEST(TimeTyping, GivesTheTimeThatWasTyped)
{
    const char *const minutes = "HH:mm", *const seconds = "HH:mm:ss", *const dates = "yyyy-MM-dd HH:mm:ss";
    // Expected texts mix typed parts with the start value. In the long format, indexes 11 and 12
    // are the hour and 14 and 15 the minute, so "05:12" typed after a click at 15 fills minute and
    // second and gives 20:05:12.
    const struct
    {
        const char *format;
        Start start;
        // Matters for Click and DoubleClick alone. The other rows have 0 there.
        int character;
        const char *keys;
        const char *expected;
    } cases[] = {
        // Whole times, with their separators.
        {minutes, ByTab, 0, "22:30", "22:30"},
        {minutes, SelectAll, 0, "19:25", "19:25"},
        {minutes, Click, 0, "7:05", "07:05"},
        {minutes, Click, 4, "22:30", "22:30"},
        {minutes, DoubleClick, 2, "22:30", "22:30"},
        {minutes, DoubleClick, 3, "1:5", "01:05"},
        {minutes, Click, 0, "22：30", "22:30"},
        {seconds, Click, 1, "22:00:00", "22:00:00"},
        {seconds, DoubleClick, 0, "06:30:00", "06:30:00"},
        {seconds, Click, 4, "06:30:00", "06:30:00"},
        {dates, SelectAll, 0, "2026-11-05 03:10:20", "2026-11-05 03:10:20"},
        {dates, SelectAll, 0, "2026/1/5 3:10:20", "2026-01-05 03:10:20"},
        {dates, Click, 9, "2026-11-05 03:10:20", "2026-11-05 03:10:20"},
        // Parts of them.
        {dates, DoubleClick, 12, "05:12", "2026-12-27 05:12:15"},
        {dates, Click, 6, "11-05", "2026-11-05 20:40:15"},
        {dates, Click, 9, "11-05", "2026-11-05 20:40:15"},
        {dates, SelectAll, 0, "11-05", "2026-11-05 20:40:15"},
        {dates, Click, 15, "05:12", "2026-12-27 20:05:12"},
        {seconds, Click, 7, "9", "20:40:09"},
        // Hours after 23: the end of the day, and no time at all.
        {minutes, SelectAll, 0, "24:00", "23:59"},
        {seconds, Click, 4, "24:00:00", "23:59:59"},
        {dates, SelectAll, 0, "2026-11-05 24:00:00", "2026-11-05 23:59:59"},
        {minutes, SelectAll, 0, "2400<2200", "22:00"},
        {minutes, DoubleClick, 0, "25:30", "20:40"},
        // What works without separators.
        {minutes, SelectAll, 0, "0512", "05:12"},
        {dates, DoubleClick, 11, "0512", "2026-12-27 05:12:15"},
        {dates, SelectAll, 0, "20261105031020", "2026-11-05 03:10:20"},
        {minutes, Click, 3, "^^", "20:42"},
        {minutes, Click, 0, ">^", "20:41"},
        {minutes, Click, 0, "22:31<<07", "22:07"},
        {minutes, Click, 0, "22:30h07:15", "07:15"},
        {minutes, SelectAll, 0, "v", "07:15"},
        {minutes, Click, 4, "v", "07:15"},
    };
    ClientStyle style;
    // What the 'v' rows paste.
    QGuiApplication::clipboard()->setText("07:15");
    for (const auto &row : cases) {
        // A new field for each row, so that no half-typed part or selection carries over.
        QDateTimeEdit field({{2026, 12, 27}, {20, 40, 15}});
        field.setStyle(&style);
        field.setStyleSheet("QDateTimeEdit { border: none; }"); // as the pages' fields have one
        field.setDisplayFormat(row.format);
        field.show();
        field.activateWindow();
        // Qt selects a section when focus comes by Tab, but not for this reason, so the selection
        // is left to choosePart().
        field.setFocus(Qt::MouseFocusReason);
        ASSERT_TRUE(QTest::qWaitFor([&] { return field.hasFocus(); }));

        choosePart(field, row.start, row.character);
        type(field, row.keys);
        // Turns text that is still incomplete, such as a single digit, into the final value before
        // it is compared.
        field.interpretText();
        EXPECT_EQ(field.text().toStdString(), row.expected)
            << row.keys << " after " << row.start << " at " << row.character;
    }
}

// Gives each test its own shown field. Unlike the table's fields, it has no style sheet.
class DateAndTimeTyping : public testing::Test
{
protected:
    DateAndTimeTyping()
    {
        field.setStyle(&style);
        field.setDisplayFormat("yyyy-MM-dd HH:mm:ss");
        field.show();
    }

    // Must stay before the field: members are destroyed in reverse order, and the field uses the
    // style until its end.
    ClientStyle style;
    QDateTimeEdit field{{{2026, 12, 27}, {20, 40, 15}}};
};

// The day takes only the 3, and the time shifts.
TEST_F(DateAndTimeTyping, StaysInTheMonthThatLacksATypedDay)
{
    choosePart(field, SelectAll, 0);
    type(field, "2026-02-30 10:00:00");
    EXPECT_EQ(field.date().toString("yyyy-MM"), "2026-02");
}

TEST_F(DateAndTimeTyping, SelectsThePartThatAClickHits)
{
    // Indexes into "2026-12-27 20:40:15", with hits on first, middle and last digits of a part.
    // One field serves all clicks, so each has to replace the previous selection.
    for (const auto &[character, part] :
         {std::pair(1, "2026"), {5, "12"}, {9, "27"}, {11, "20"}, {15, "40"}, {18, "15"}}) {
        choosePart(field, Click, character);
        EXPECT_EQ(field.findChild<QLineEdit *>()->selectedText(), part);
    }
}
