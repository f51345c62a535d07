/*
 * Gives a foreign window the looks and behaviour of a waiting panel. The constructor changes the
 * window's flags, fills it and filters its events; start() and stop() then run the timer and the
 * spinner together. On a time-out it only emits timedOut, and the owner ends the waiting, whereas
 * a sign-out closes the window from here.
 */
#include "widgets/notices/WaitingPanel.h"

#include "core/QvCore.h"
#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

#include <QKeyEvent>
#include <QLabel>

#include <algorithm>

WaitingPanel::WaitingPanel(QWidget *window, const QString &text, int timeoutMs)
    : m_window(window)
    , m_action(form::named<QLabel>("lab_Action", text))
    , m_spinner(":/UICommon/Assert/Image/ico_loading.gif")
{
    window->setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
    makeTranslucent(window);
    window->setStyleSheet("QFrame#fm_Background { background: #E6282828; border-radius: 8px; }"
                          "QLabel#lab_Action { font: 14px; color: #D4D4D4; }");
    window->installEventFilter(this);

    auto *spinner = form::named<QLabel>("lab_Movie");
    spinner->setFixedSize(48, 48);
    spinner->setScaledContents(true);
    spinner->setMovie(&m_spinner);
    m_action->setTextFormat(Qt::PlainText);
    m_action->setAlignment(Qt::AlignCenter);

    auto *column = form::column(form::panel(window), 6, {11, 11, 11, 11});
    column->addStretch();
    column->addWidget(spinner, 0, Qt::AlignHCenter);
    column->addWidget(m_action);
    column->addStretch();

    // The font must be in force before the text is measured.
    m_action->ensurePolished();
    window->setFixedHeight(132);
    // At least 160 pixels wide: a text of 100 pixels gives 160, one of 200 gives 224.
    window->resize(std::max(m_action->fontMetrics().horizontalAdvance(text) + 24, 160), window->height());

    m_timer.setSingleShot(true);
    m_timer.setInterval(timeoutMs);
    connect(&m_timer, &QTimer::timeout, this, &WaitingPanel::timedOut);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, [this] {
        // Stopped first, so that no time-out follows the closing.
        stop();
        m_window->close();
    });
}

void WaitingPanel::start()
{
    m_timer.start();
    m_spinner.start();
}

void WaitingPanel::stop()
{
    m_spinner.stop();
    m_timer.stop();
}

void WaitingPanel::setText(const QString &text)
{
    m_action->setText(text);
}

void WaitingPanel::setTimeout(int timeoutMs)
{
    // If the timer is running, Qt restarts it, so the new time counts in full from now.
    m_timer.setInterval(timeoutMs);
}

void WaitingPanel::centreOn(const QWidget *anchor)
{
    if (!anchor)
        return;
    // Over an anchor of 800 by 600, a panel of 160 by 132 goes to 320, 234. An anchor narrower
    // than the panel has no width to spare; there the panel's top left corner goes to the anchor's
    // middle.
    const QSize spare = anchor->width() < m_window->width() ? anchor->size() : anchor->size() - m_window->size();
    m_window->move(anchor->mapToGlobal({spare.width() / 2, spare.height() / 2}));
}

bool WaitingPanel::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const int key = static_cast<QKeyEvent *>(event)->key();
    // True swallows the key. Escape would otherwise reject a QDialog and so end the waiting early.
    return key == Qt::Key_Escape || key == Qt::Key_Return || key == Qt::Key_Enter;
}
