/*
 * Draws its text in a label of its own and reports hovering by the module's index. Between
 * entering and leaving it filters the events of the whole application, so that a key press reaches
 * it without the focus.
 */
#include "app/titlebar/CTiltlePushButton.h"

#include "app/Modules.h"
#include "widgets/FormParts.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>

CTiltlePushButton::CTiltlePushButton(QWidget *parent)
    : QPushButton(parent), m_pTextLabel(form::named<QLabel>("m_pTextLabel"))
{
    setFixedSize(70, 80);
    setCheckable(true);
    setCursor(Qt::PointingHandCursor);
    setFocusPolicy(Qt::NoFocus);
    m_pTextLabel->setAlignment(Qt::AlignCenter);
    auto *column = form::column(this, 0, {0, 0, 0, 16});
    column->addStretch();
    column->addWidget(m_pTextLabel);
}

// Call this before the button joins a CButtonGroup, where the index becomes its id.
void CTiltlePushButton::InitButton(const QString &text, int index)
{
    m_pTextLabel->setText(text);
    setAccessibleName(text);
    SetTextHighlight(true);
    m_nIndex = index;
}

void CTiltlePushButton::SetTextHighlight(bool on)
{
    m_pTextLabel->setStyleSheet(
        QString("background: transparent; font-size:14px; color:%1;").arg(on ? "#26A5FF" : "#3D5266"));
}

// A keyboard grab would take the keys of the whole desktop, and outlast the window's being hidden.
bool CTiltlePushButton::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::KeyPress)
        keyPressEvent(static_cast<QKeyEvent *>(event));
    // The key still goes on to the widget it was meant for.
    return false;
}

void CTiltlePushButton::mouseReleaseEvent(QMouseEvent *event)
{
    // "More" only opens its menu on hovering.
    if (m_nIndex != MoreModule)
        QPushButton::mouseReleaseEvent(event);
}

void CTiltlePushButton::keyPressEvent(QKeyEvent *)
{
    emit signalHideBigScreenSetting();
}

void CTiltlePushButton::enterEvent(QEvent *event)
{
    emit signalHovered(m_nIndex, true);
    qApp->installEventFilter(this);
    QPushButton::enterEvent(event);
}

void CTiltlePushButton::leaveEvent(QEvent *event)
{
    emit signalHovered(m_nIndex, false);
    qApp->removeEventFilter(this);
    QPushButton::leaveEvent(event);
}

// A button that is hidden under the pointer may get no leave event, and the filter would stay on
// the application.
void CTiltlePushButton::hideEvent(QHideEvent *event)
{
    qApp->removeEventFilter(this);
    QPushButton::hideEvent(event);
}
