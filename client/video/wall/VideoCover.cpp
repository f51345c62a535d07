/*
 * Paints a page of icon or spinner, text and an optional retry button over a video window.
 * setPage, setTopInset and a resize lead to arrange(), which decides what fits and stores the
 * rectangles that paintEvent later draws into. The spinner timer runs only while the Loading page
 * is visible; each tick turns the angle and repaints just the icon's rectangle.
 */
#include "VideoCover.h"

#include "video/wall/WallStyle.h"
#include "widgets/FormParts.h"

#include <QDeadlineTimer>
#include <QPaintEvent>
#include <QPainter>
#include <QPushButton>

namespace {

constexpr int textFlags = Qt::AlignHCenter | Qt::AlignTop | Qt::TextWordWrap;
constexpr int spinInterval = 40;

// All spinners turn at the same moments, so a loading wall is painted 25 times a second instead of 64 times 25.
int untilNextTurn()
{
    // The wait until the clock's next multiple of 40 ms: at 1007 it is 33, so the turn comes at
    // 1040. A timer that fires early, at 1039, would get 1 and turn twice in a row; it gets 41
    // instead and turns next at 1080.
    const int rest = int(spinInterval - QDeadlineTimer::current(Qt::PreciseTimer).deadline() % spinInterval);
    return rest < spinInterval / 2 ? rest + spinInterval : rest; // a timer may be a little early
}

// Shared by all windows, so that an icon is read and rendered once.
QIcon iconOf(VideoCover::Page page)
{
    static const QHash<int, QIcon> &icons =
        *new QHash<int, QIcon>{// pixmaps must not be freed after the application
                               {VideoCover::Idle, QIcon(":/Orvane/Assets/Image/Video/wall_idle.svg")},
                               {VideoCover::Error, QIcon(":/Orvane/Assets/Image/Video/wall_error.svg")},
                               {VideoCover::Finished, QIcon(":/Orvane/Assets/Image/Video/wall_finished.svg")}};
    // Loading has no entry and yields a null icon, since paintSpinner draws that page.
    return icons.value(page);
}

} // namespace

VideoCover::VideoCover(QWidget *parent)
    : QWidget(parent), m_icon(iconOf(Idle)), m_retryButton(form::named<QPushButton>("pBtn_Retry", tr("Retry"), this))
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    m_retryButton->setCursor(Qt::PointingHandCursor);
    m_retryButton->setFocusPolicy(Qt::NoFocus);
    m_retryButton->setStyleSheet(
        "QPushButton { color: #E6ECF3; background: #2B3644; border: 1px solid #44536A; border-radius: 4px;"
        "              font-size: 12px; padding: 0; min-width: 0; min-height: 0; }"
        "QPushButton:hover { color: white; background: #26A5FF; border-color: #26A5FF; }");
    m_retryButton->hide();
    connect(m_retryButton, &QPushButton::clicked, this, &VideoCover::signalRetry);

    m_spinTimer.setTimerType(Qt::PreciseTimer);
    connect(&m_spinTimer, &QTimer::timeout, this, [this] {
        // Started anew at each tick with a fresh wait, so that delays do not add up and the
        // spinners stay in step.
        m_spinTimer.start(untilNextTurn());
        // 25 turns a second of 14 degrees make 350, about one revolution a second.
        m_spinAngle = (m_spinAngle + 14) % 360;
        update(m_iconRect);
    });
}

void VideoCover::setPage(Page page, const QString &text, bool offersRetry)
{
    if (page == m_page && text == m_text && offersRetry == m_offersRetry)
        return;
    if (page != m_page)
        m_icon = iconOf(page);
    m_page = page;
    m_text = text;
    m_offersRetry = offersRetry;
    arrange();
    // On a hidden cover this starts nothing; showEvent calls it again.
    updateSpinner();
}

void VideoCover::setTopInset(int inset)
{
    if (std::exchange(m_topInset, inset) != inset)
        arrange();
}

void VideoCover::updateSpinner()
{
    if (m_page == Loading && isVisible())
        m_spinTimer.start(untilNextTurn());
    else
        m_spinTimer.stop();
}

void VideoCover::arrange()
{
    const QRect room = rect().adjusted(6, m_topInset + 2, -6, -2);
    const bool isSmall = room.height() < 130 || room.width() < 220;
    const int gap = isSmall ? 5 : 12;
    const QSize buttonSize = isSmall ? QSize(52, 20) : QSize(84, 28);
    m_textFont = wall::sized(font(), isSmall ? 11 : 13);

    // Takes the room for a part if it is there. The parts are asked for in order of importance.
    int used = -gap;
    // `used` starts at minus one gap because there is one gap fewer than parts. With a gap of 5
    // and a room 40 high, a text of 14 makes it 14 and a button of 20 makes it 39; an icon of 18
    // would need 62 and gets 0.
    const auto take = [&](int height) {
        if (height == 0 || used + gap + height > room.height())
            return 0;
        used += gap + height;
        return height;
    };
    const int wantedIcon = m_page == Loading ? qBound(18, height() / 8, 36) : qBound(24, height() / 6, 56);
    const int wantedText =
        m_text.isEmpty() ? 0 : QFontMetrics(m_textFont).boundingRect(room, textFlags, m_text).height();
    // On these pages the text says what happened and gets its room first. Elsewhere it comes last,
    // and only in a room at least 170 wide.
    const bool isTextFirst = m_page == Error || m_page == Finished;
    int textHeight = isTextFirst ? take(wantedText) : 0;
    const int buttonHeight = m_offersRetry ? take(buttonSize.height()) : 0;
    const int iconSize = take(wantedIcon);
    if (!isTextFirst && room.width() >= 170)
        textHeight = take(wantedText);

    int y = room.top() + (room.height() - used) / 2;
    // A part of height 0 does not move y, so what was left out leaves no gap behind.
    const auto place = [&](int partWidth, int partHeight) {
        const QRect part((width() - partWidth) / 2, y, partWidth, partHeight);
        y += partHeight ? partHeight + gap : 0;
        return part;
    };
    m_iconRect = place(iconSize, iconSize);
    m_textRect = place(room.width(), textHeight);
    m_retryButton->setGeometry(place(buttonSize.width(), buttonHeight));
    m_retryButton->setVisible(buttonHeight > 0);
    // An error text that found no room stays readable as the tooltip.
    setToolTip(m_page == Error && textHeight == 0 ? m_text : QString());
    update();
}

void VideoCover::paintEvent(QPaintEvent *event)
{
    QPainter painter(this);
    // Qt does not erase an opaque widget, so this fill must cover everything. On a spinner tick it
    // is clipped to the icon's rectangle, and the text already on screen survives the early return
    // below.
    painter.fillRect(rect(), QColor(m_page == Idle ? wall::idleWindow : wall::busyWindow));
    if (m_page == Loading)
        paintSpinner(painter);
    else
        m_icon.paint(&painter, m_iconRect);

    if (!event->region().intersects(m_textRect)) // only the spinner has turned
        return;
    painter.setFont(m_textFont);
    painter.setPen(QColor(m_page == Error || m_page == Finished ? wall::text : wall::dimText));
    painter.drawText(m_textRect, textFlags, m_text);
}

void VideoCover::paintSpinner(QPainter &painter) const
{
    if (m_iconRect.isEmpty())
        return;
    const qreal lineWidth = m_iconRect.width() < 28 ? 2 : 3;
    // The pen straddles the ring by half its width. The inset keeps the stroke inside m_iconRect,
    // the only area a tick repaints; outside it, traces would remain.
    const QRectF ring = QRectF(m_iconRect).adjusted(lineWidth, lineWidth, -lineWidth, -lineWidth);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(wall::frame), lineWidth));
    painter.drawEllipse(ring);
    painter.setPen(QPen(QColor(wall::accent), lineWidth, Qt::SolidLine, Qt::RoundCap));
    // Qt counts arcs in sixteenths of a degree and counterclockwise, so the minus makes the
    // 100-degree arc turn clockwise.
    painter.drawArc(ring, -m_spinAngle * 16, 100 * 16);
}
