#include "widgets/controls/TimeTyping.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QLineEdit>

#include <algorithm>

namespace {

bool isModifier(int key)
{
    return (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock) || key == Qt::Key_AltGr;
}

// Chinese input methods type wide colons, and some people write dates with slashes.
QChar asShown(QChar character)
{
    return character == u'：' ? ':' : character == '/' ? '-' : character;
}

bool isDigit(QChar character)
{
    return character.isDigit();
}

} // namespace

void TimeTyping::installOn(QDateTimeEdit *field)
{
    for (const QObject *child : field->children())
        if (dynamic_cast<const TimeTyping *>(child))
            return;
    new TimeTyping(field);
}

TimeTyping::TimeTyping(QDateTimeEdit *field) : QObject(field), m_field(field), m_line(field->findChild<QLineEdit *>())
{
    m_field->installEventFilter(this);
    m_line->installEventFilter(this);
}

bool TimeTyping::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::KeyPress:
        return watched == m_field && handleKey(*static_cast<QKeyEvent *>(event));
    case QEvent::InputMethod: {
        const QString text = static_cast<QInputMethodEvent *>(event)->commitString();
        const auto isLetter = [](QChar character) { return character.isLetter(); };
        if (watched != m_field || text.isEmpty() || std::any_of(text.begin(), text.end(), isLetter))
            return false;
        type(text);
        return true;
    }
    case QEvent::FocusIn:
    case QEvent::Wheel:
    case QEvent::MouseButtonPress:
        startAnew();
        return false;
    case QEvent::MouseButtonRelease:
        if (watched == m_line && static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton)
            selectClickedPart();
        return false;
    default:
        return false;
    }
}

// Returns whether the key is done with; Qt handles the others.
bool TimeTyping::handleKey(const QKeyEvent &key)
{
    if (isModifier(key.key()))
        return false;
    if (key.matches(QKeySequence::Paste)) {
        // Qt would put a whole time into the selected part, and refuse that.
        const QString text = QGuiApplication::clipboard()->text();
        if (!std::all_of(text.begin(), text.end(), isDigit))
            m_field->selectAll();
    }
    const QChar character = key.text().isEmpty() ? QChar() : key.text().at(0);
    if (!character.isPrint() || key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier)) {
        startAnew();
        return false;
    }
    if (asShown(character) != character) {
        type(character);
        return true;
    }
    if (m_isRestIgnored || (character.isDigit() && handleDigit(character)))
        return true;
    return !character.isLetterOrNumber() && !m_typed.isEmpty() && handleSeparator(character);
}

void TimeTyping::startAnew()
{
    m_typed.clear();
    m_isRestIgnored = false;
}

bool TimeTyping::handleDigit(QChar digit)
{
    // Qt ignores digits while several parts are selected, as after Ctrl+A, and in a full part, as after Home.
    const QString selected = m_line->selectedText();
    const auto part = m_field->currentSection();
    const int digits = part == QDateTimeEdit::YearSection ? 4 : 2;
    const bool isFull = m_typed.isEmpty() && selected.isEmpty() && m_field->sectionText(part).size() == digits;
    if (!std::all_of(selected.begin(), selected.end(), isDigit)) {
        m_line->setCursorPosition(m_line->selectionStart());
        m_field->setSelectedSection(m_field->currentSection());
    } else if (isFull) {
        m_field->setSelectedSection(part);
    }
    if (m_typed.isEmpty()) {
        m_firstPart = m_field->currentSection();
        m_former = m_field->dateTime();
    }
    // Qt would ignore the second digit, and take "24:00" for 02:00. It means the end of the day.
    const bool followsTwo = m_typed == "2" || m_typed.endsWith(" 2");
    if (m_field->currentSection() == QDateTimeEdit::HourSection && followsTwo && digit > '3') {
        const bool hasSeconds = m_field->displayedSections() & QDateTimeEdit::SecondSection;
        m_field->setTime(digit == '4' ? QTime(23, 59, hasSeconds ? 59 : 0) : m_former.time());
        m_field->setSelectedSection(QDateTimeEdit::HourSection);
        m_isRestIgnored = true;
        return true;
    }
    m_lastIndex = m_field->currentSectionIndex();
    m_typed += digit;
    return false;
}

bool TimeTyping::handleSeparator(QChar separator)
{
    const bool hasMovedOn = m_field->currentSectionIndex() != m_lastIndex;
    const int place = hasMovedOn ? m_line->selectionStart() - 1 : m_line->cursorPosition();
    m_typed += separator;

    // In "22:30" typed into the minutes, the colon shows that a whole time was meant. A hyphen shows the same of dates,
    // which may begin with the month. Only the first separator tells: a time may follow a date.
    const int digits = int(std::find_if_not(m_typed.begin(), m_typed.end(), isDigit) - m_typed.begin());
    const QChar first = m_typed.at(digits);
    const auto start = first == ':'   ? QDateTimeEdit::HourSection
                       : first != '-' ? QDateTimeEdit::NoSection
                       : digits > 2   ? QDateTimeEdit::YearSection
                                      : QDateTimeEdit::MonthSection;
    const bool isMonthInYear = m_firstPart == QDateTimeEdit::YearSection && start == QDateTimeEdit::MonthSection &&
                               m_typed.leftRef(digits).toInt() <= 12;
    const bool isExpected = m_line->text().mid(place, 1) == separator && !isMonthInYear;
    if (!isExpected && m_field->displayedSections() & start && m_firstPart != start) {
        const QString typed = std::exchange(m_typed, {});
        m_field->setDateTime(m_former);
        m_field->setSelectedSection(start);
        type(typed);
        return true;
    }
    return hasMovedOn;
}

void TimeTyping::type(const QString &text)
{
    for (const QChar character : text) {
        QKeyEvent press(QEvent::KeyPress, 0, Qt::NoModifier, asShown(character));
        QCoreApplication::sendEvent(m_field, &press);
    }
}

void TimeTyping::selectClickedPart()
{
    const QString selected = m_line->selectedText();
    if (std::any_of(selected.begin(), selected.end(), isDigit))
        return;
    // A double-click between two parts selects their separator.
    if (!selected.isEmpty())
        m_line->setCursorPosition(m_line->selectionStart());
    m_field->setSelectedSection(m_field->currentSection());
}
