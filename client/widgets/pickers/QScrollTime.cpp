/*
 * Turns the scroll positions of up to three lists into a time of day. A user's scroll reaches
 * snapAndRead(), which aligns the list, updates m_current and emits timeChanged(). In the other
 * direction setTime() and showEvent() move the lists to m_current, with m_positioning set so that
 * these moves are not read back. m_committed holds the time for Cancel and changes only with a
 * valid setTime() or Confirm.
 */
#include "widgets/pickers/QScrollTime.h"

#include "widgets/FormParts.h"
#include "widgets/pickers/TimeColumn.h"

#include <QListView>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QScrollBar>

namespace {

constexpr int rowHeight = QScrollTimeDelegate::rowHeight;
const char *const listNames[] = {"listViewHour", "listViewMinute", "listViewSecond"};
const char *const formats[] = {"HH", "mm", "ss"};

constexpr auto styles = R"(
#frameScroll, #frame { background:#FFFFFF; }
QListView { background:transparent; border:none; font-size:12px; }
#frame { border-top:1px solid #D1D1D1; }
QPushButton { border:none; color:#58BBE4; background:#FFFFFF; font-size:12px; min-height:30px; }
QPushButton:hover { color:#79C8E9; }
QPushButton:pressed { color:#4695B6; })";

// The order is that of m_lists, so one column index serves both.
std::array<int, 3> componentsOf(const QTime &time)
{
    return {time.hour(), time.minute(), time.second()};
}

} // namespace

QScrollTime::QScrollTime(int hourCount, int minuteCount, int secondCount, QWidget *parent) : QFrame(parent)
{
    setObjectName("QScrollTimeFrame");
    setStyleSheet(styles);
    setFixedSize(120, 242);

    auto *lists = form::named<QFrame>("frameScroll");
    lists->setFixedHeight(QScrollTimeDelegate::listHeight);
    auto *row = form::row(lists);
    const std::array counts{hourCount, minuteCount, secondCount};
    const auto isShown = [](int count) { return count > 0; };
    QStringList format;
    for (std::size_t column = 0; column < counts.size(); ++column) {
        if (!isShown(counts[column]))
            continue;
        // A colon follows if any later column is shown. Counts of 24, 60 and 0 give the hours a
        // colon and the minutes none, with the format "HH:mm".
        m_lists[column] =
            createList(column, counts[column], std::any_of(counts.begin() + column + 1, counts.end(), isShown));
        row->addWidget(m_lists[column]);
        format << formats[column];
    }
    m_format = format.join(':');

    auto *layout = form::column(this, 0, {8, 8, 8, 8});
    layout->addWidget(lists);
    layout->addWidget(createButtons());
}

QListView *QScrollTime::createList(std::size_t column, int count, bool colonFollows)
{
    auto *list = form::named<QListView>(listNames[column]);
    list->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    list->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // Positions are counted in pixels throughout, as multiples of rowHeight. Scrolling by item
    // would count rows instead.
    list->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    list->setAutoScroll(false);
    list->setFocusPolicy(Qt::NoFocus);
    list->viewport()->setAttribute(Qt::WA_Hover);
    // A view does not own its delegate or model, so the list is made their parent.
    list->setItemDelegate(new QScrollTimeDelegate(colonFollows, list));
    list->setModel(new QTimeModel(count, list));

    QScrollBar *scrollBar = list->verticalScrollBar();
    // Value v stands leadingRows further down, so its row scrolls to v * rowHeight. A click on a
    // leading row gives a negative position, which the scroll bar limits to its minimum.
    connect(list, &QListView::clicked, scrollBar, [scrollBar](const QModelIndex &index) {
        scrollBar->setValue((index.row() - QTimeModel::leadingRows) * rowHeight);
    });
    connect(scrollBar, &QScrollBar::valueChanged, this,
            [this, column](int position) { snapAndRead(column, position); });
    return list;
}

QWidget *QScrollTime::createButtons()
{
    auto *confirm = form::named<QPushButton>("pBScrollConfirm", tr("确定"));
    auto *cancel = form::named<QPushButton>("pBScrollCancel", tr("取消"));
    connect(confirm, &QPushButton::clicked, this, [this] {
        // Listeners already know this time from timeChanged(); it only becomes the one that Cancel
        // returns to.
        m_committed = m_current;
        emit signalConfirmClicked();
    });
    // The lists stay where they are. The next setTime() moves them.
    connect(cancel, &QPushButton::clicked, this, [this] { emit signalCancelClicked(m_committed, m_format); });

    auto *frame = form::named<QFrame>("frame");
    auto *row = form::row(frame);
    for (QPushButton *button : {confirm, cancel}) {
        button->setFocusPolicy(Qt::NoFocus);
        row->addWidget(button);
    }
    return frame;
}

void QScrollTime::setTime(QTime time)
{
    // An invalid time leaves m_committed as it is, and the lists follow at the next show.
    if (!time.isValid()) {
        m_current = QTime(0, 0);
        return;
    }
    m_committed = m_current = time;
    scrollToCurrentTime();
}

// The lists have no scroll range before they are shown.
void QScrollTime::showEvent(QShowEvent *event)
{
    QFrame::showEvent(event);
    scrollToCurrentTime();
}

void QScrollTime::scrollToCurrentTime()
{
    const QScopedValueRollback positioning(m_positioning, true);
    for (std::size_t column = 0; column < m_lists.size(); ++column) {
        if (QListView *list = m_lists[column]) {
            // Lays the rows out at once. Otherwise the scroll bar may have no range yet and would
            // cut the position down.
            list->doItemsLayout();
            list->verticalScrollBar()->setValue(componentsOf(m_current)[column] * rowHeight);
        }
    }
}

void QScrollTime::snapAndRead(std::size_t column, int position)
{
    if (m_positioning || !isVisible())
        return;

    // The distance from the top of the band to the middle of the list. Added before the division,
    // it selects the row at the middle. It has to lie between 0 and rowHeight - 1, or an aligned
    // position would not yield its own value.
    constexpr int centreInBand = (QScrollTimeDelegate::listHeight - 1) / 2 - QScrollTimeDelegate::bandTop;
    const int value = (position + centreInBand) / rowHeight;
    // setValue() calls this method again through valueChanged, now with an aligned position. That
    // inner call reads the value, so this one just returns.
    if (position != value * rowHeight)
        return m_lists[column]->verticalScrollBar()->setValue(value * rowHeight);

    std::array components = componentsOf(m_current);
    // A list that snaps back to its old value reports nothing.
    if (components[column] == value)
        return;
    // Parts without a list are kept: 08:15:42 with the minutes moved to 20 becomes 08:20:42, even
    // if no seconds are shown.
    components[column] = value;
    m_current = QTime(components[0], components[1], components[2]);
    emit timeChanged(m_current, m_format);
}
