/*
 * Restyles QCalendarWidget: its navigation bar is hidden, a bar of its own is put on top, and
 * paintCell() draws the days. The constructor builds the grid and the top bar; derived
 * constructors then append a bottom bar and fill it from left to right. Button, keys and
 * double-click all end in activated(), to which derived classes connect. A selection passes the
 * focus to the parent widget, which may be a pop-up that watches it.
 */
#include "widgets/pickers/QCalendarWidgetBase.h"

#include "widgets/FormParts.h"

#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QShortcut>
#include <QStyle>
#include <QTableView>
#include <QTextCharFormat>

namespace {

const QColor blue(60, 189, 255);
// Seven columns and seven rows of these make a grid of 280 by 210.
constexpr QSize cellSize(40, 30);

// The selectors rely on the names given to the bars and buttons below, and on the bottomBar
// property. A button renamed in the code alone loses its image.
constexpr auto styles = R"(
QCalendarWidget QTableView { font-size:12px; border:none; background:white; outline:0; }
QCalendarWidget QTableView::item { padding:0; }
#CalendarTopWidget { background-color:#FFFFFF; border-bottom:2px solid #F5F5F5; }
#CalendarTopWidget QPushButton { border:none; background:transparent; }
#CalendarDataLabel, #CalendarTitleLabel { font-size:12px; }
#CalendarLeftYearBtn { image:url(:/Image/previousyear.png); }
#CalendarLeftYearBtn:hover { image:url(:/Image/previousyear-hover.png); }
#CalendarLeftMonthBtn { image:url(:/Image/previousmonth.png); }
#CalendarLeftMonthBtn:hover { image:url(:/Image/previous-hover.png); }
#CalendarRightMonthBtn { image:url(:/Image/nextmonth.png); }
#CalendarRightMonthBtn:hover { image:url(:/Image/nextmonth-hover.png); }
#CalendarRightYearBtn { image:url(:/Image/nextyear.png); }
#CalendarRightYearBtn:hover { image:url(:/Image/nextyear-hover.png); }
QWidget[bottomBar=true] { background-color:#FFFFFF; border-top:2px solid #F5F5F5; }
QWidget[bottomBar=true] > QPushButton {
    background:#26A5FF; border:none; border-radius:4px; color:white; font-size:12px;
}
QWidget[bottomBar=true] > QPushButton:hover:!pressed { background:#52B8FF; })";

} // namespace

QCalendarWidgetBase::QCalendarWidgetBase(QWidget *parent)
    : QCalendarWidget(parent), m_caption(form::named<QLabel>("CalendarDataLabel"))
{
    setObjectName("baseCalendar");
    setStyleSheet(styles);
    setUpGrid();
    addTopBar();

    // The pop-up that holds the calendar has to have the focus, to notice when it is lost.
    connect(this, &QCalendarWidget::selectionChanged, this, [this] {
        updateCells();
        if (parentWidget())
            parentWidget()->setFocus();
    });
}

void QCalendarWidgetBase::setUpGrid()
{
    // Holds the calendar at its size hint, so that it grows with each bar that is added.
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    setNavigationBarVisible(false);
    setVerticalHeaderFormat(NoVerticalHeader);
    setHorizontalHeaderFormat(SingleLetterDayNames);
    // The names of the days take the first of seven rows.
    findChild<QTableView *>()->setFixedSize(7 * cellSize);

    QTextCharFormat format;
    format.setForeground(QColor(160, 160, 160));
    format.setBackground(Qt::white);
    setHeaderTextFormat(format);
    // QCalendarWidget marks the weekend in red by default. This gives all seven headings the same
    // grey; the numbers of the days get their colours in paintCell().
    for (int day = Qt::Monday; day <= Qt::Sunday; ++day)
        setWeekdayTextFormat(Qt::DayOfWeek(day), format);
}

void QCalendarWidgetBase::addTopBar()
{
    auto *bar = form::named<QWidget>("CalendarTopWidget");
    bar->setFixedHeight(40);
    auto *row = form::row(bar, 4, {12, 0, 12, 0});
    // Arrows are placed in the order of the calls, so the caption has to be added between the two
    // pairs.
    const auto addArrow = [&](const char *name, void (QCalendarWidget::*turnPage)()) {
        connect(addBarButton(row, name, {}, {16, 16}), &QPushButton::clicked, this, turnPage);
    };
    addArrow("CalendarLeftYearBtn", &QCalendarWidget::showPreviousYear);
    addArrow("CalendarLeftMonthBtn", &QCalendarWidget::showPreviousMonth);
    row->addWidget(m_caption, 1, Qt::AlignCenter);
    addArrow("CalendarRightMonthBtn", &QCalendarWidget::showNextMonth);
    addArrow("CalendarRightYearBtn", &QCalendarWidget::showNextYear);
    // Index 0 puts the bar above the grid in the calendar's own vertical layout.
    qobject_cast<QBoxLayout *>(layout())->insertWidget(0, bar);

    connect(this, &QCalendarWidget::currentPageChanged, this, &QCalendarWidgetBase::updateMonthLabel);
    // The signal comes only when the page changes, so the first caption is set by hand.
    updateMonthLabel(yearShown(), monthShown());
}

QHBoxLayout *QCalendarWidgetBase::addBottomBar(const char *name, int height, int spacing)
{
    auto *bar = form::named<QWidget>(name);
    // Style sheets do not follow later changes of a property, so it is set before the bar joins
    // the calendar.
    bar->setProperty("bottomBar", true);
    bar->setFixedHeight(height);
    layout()->addWidget(bar);
    return form::row(bar, spacing, {12, 0, 12, 0});
}

QPushButton *QCalendarWidgetBase::addBarButton(QHBoxLayout *bar, const char *name, const QString &text,
                                               const QSize &size)
{
    auto *button = form::named<QPushButton>(name, text);
    button->setFixedSize(size);
    // A click on the button must not take the focus from the pop-up, which could hide or lose
    // track of it.
    button->setFocusPolicy(Qt::NoFocus);
    bar->addWidget(button);
    return button;
}

void QCalendarWidgetBase::addConfirmButton(QHBoxLayout *bar, const QString &text, const QSize &size)
{
    // Reads the selected day at the time of the click, not when the button is made.
    const auto confirm = [this] { emit activated(selectedDate()); };
    connect(addBarButton(bar, "CalendarEnsureBtn", text, size), &QPushButton::clicked, this, confirm);
    // The grid has the focus only until a day is selected.
    for (const int key : {Qt::Key_Return, Qt::Key_Enter})
        connect(new QShortcut(key, this), &QShortcut::activated, this, confirm);
}

void QCalendarWidgetBase::updateMonthLabel(int year, int month)
{
    // QString::number() ignores the locale, so 2024 gets no group separator.
    m_caption->setText(QString::number(year) + tr("year") + QString::number(month) + tr("month"));
}

void QCalendarWidgetBase::paintCell(QPainter *painter, const QRect &rect, const QDate &date) const
{
    const QDate today = this->today();
    // With May shown, 1 June is faded even when it has passed. The colour of today wins over the
    // fading, and the white of a selected day over both.
    const bool faded = m_pastOnly && (date.month() != monthShown() || date > today || date < minimumDate());
    QColor textColor = date == today ? blue : faded ? QColor(204, 204, 204) : QColor(102, 102, 102);

    // The painter is shared with the other cells, so pen, brush and antialiasing have to be
    // restored.
    painter->save();
    painter->fillRect(rect, Qt::white);
    if (date == selectedDate()) {
        // The shorter side gives a circle: in a cell of 40 by 30 it is 30 wide, with 5 left free
        // on either side.
        const int side = std::min(rect.width(), rect.height());
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(blue);
        painter->drawEllipse(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {side, side}, rect));
        textColor = Qt::white;
    }
    painter->setPen(textColor);
    painter->drawText(rect, Qt::AlignCenter, QString::number(date.day()));
    painter->restore();
}
