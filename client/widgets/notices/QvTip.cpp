/*
 * Shows a short message in a dark box that goes away by itself. The constructor sets up the timer
 * and sizes the box to the text; showEvent() starts the timer and places the box, so the time
 * counts from when it appears.
 */
#include "widgets/notices/QvTip.h"

#include "globals/MessageIcons.h"
#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"
#include "widgets/notices/CommonUi.h"

#include <QIcon>
#include <QLabel>

QvTip::QvTip(int type, QString text, int durationMs, QWidget *parent)
    : QDialog(parent, Qt::Tool | Qt::FramelessWindowHint)
{
    m_timer.setSingleShot(true);
    m_timer.setInterval(durationMs);
    connect(&m_timer, &QTimer::timeout, this, &QDialog::accept);

    setObjectName("QvTip");
    makeTranslucent(this);
    setStyleSheet("QFrame#fm_Background { background:#E63D3B3D; border-radius:4px; }"
                  "QLabel#lab_Desc { color:#FFFFFF; font:14px; }");

    auto *icon = form::named<QLabel>("lab_Ico");
    icon->setFixedSize(28, 28);
    icon->setPixmap(QIcon(g_tipIcons.at(type)).pixmap(icon->size()));
    auto *description = form::named<QLabel>("lab_Desc", text);
    description->setTextFormat(Qt::PlainText);

    auto *row = form::row(form::panel(this), 12);
    row->addStretch();
    row->addWidget(icon);
    row->addWidget(description);
    row->addStretch();

    // Measured with a font of the style sheet's pixel size, as the label has not been polished
    // yet. A text of 94 pixels gives a box of 200.
    QFont font;
    font.setPixelSize(14);
    resize(QFontMetrics(font).horizontalAdvance(text) + 106, 72);
}

void QvTip::showEvent(QShowEvent *event)
{
    m_timer.start();
    if (const QWidget *parent = parentWidget()) {
        // The box is a window and moves in screen coordinates. Over a parent of 800 by 600, a box
        // of 200 by 72 lands at 300, 264 within it.
        const QSize spare = parent->size() - size();
        move(parent->mapToGlobal({spare.width() / 2, spare.height() / 2}));
    } else {
        MoveToDesktopCenter(this);
    }
    QDialog::showEvent(event);
}
