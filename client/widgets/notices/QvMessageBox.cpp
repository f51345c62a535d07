/*
 * Lays out a message with its buttons and remembers the answer. The owner calls setInfo() before
 * showing the box, waits for signalClose and then reads result(). The three buttons all end in
 * closeWith(); the widget does not close itself, which is left to whoever hosts it.
 */
#include "widgets/notices/QvMessageBox.h"

#include "globals/MessageIcons.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <QLabel>
#include <QPushButton>

namespace {

constexpr int boxWidth = 420;
constexpr int usualHeight = 160;

constexpr auto styles = R"(
QWidget#fm_Background { background:#FFFFFF; border-radius:4px; }
QPushButton#pBtn_Close { border-image:url(:/UICommon/Assert/Image/close.png); }
QPushButton#pBtn_Confirm, QPushButton#pBtn_Cancel { border-radius: 5px; font:12px; padding: 6px 12px; }
QPushButton#pBtn_Confirm { background: #26A5FF; border: none; color:#FFFFFF; }
QPushButton#pBtn_Confirm:hover { background:#52B8FF; }
QPushButton#pBtn_Confirm:pressed { background:#0093E5; }
QPushButton#pBtn_Cancel { border: 1px solid #D0D9E4; }
QPushButton#pBtn_Cancel:hover { border-color: #26A5FF; color: #26A5FF; }
QLabel#lab_Title { font:18px; }
QLabel#lab_Desc { color:#666666; font:14px; })";

} // namespace

// The result starts as cancelled, so a box that goes away without a click on one of its buttons
// counts as not confirmed.
QvMessageBox::QvMessageBox(QWidget *parent)
    : QWidget(parent)
    , m_top(form::named<QWidget>("wgt_Top"))
    , m_title(form::named<QLabel>("lab_Title"))
    , m_icon(form::named<QLabel>("lab_Icon"))
    , m_description(form::named<QLabel>("lab_Desc"))
    , m_confirm(form::named<QPushButton>("pBtn_Confirm", tr("Confirm")))
    , m_cancel(form::named<QPushButton>("pBtn_Cancel", tr("Cancel")))
    , m_result(MessageCancelled)
{
    setObjectName("QvMessageBox");
    setStyleSheet(styles);
    // A first limit only; setInfo() replaces the height with one that suits the text.
    setMaximumSize(boxWidth, 200);
    resize(maximumSize());
    auto *column = form::column(form::panel(this), 0, {26, 0, 13, 0});

    auto *close = form::named<QPushButton>("pBtn_Close");
    close->setFixedSize(13, 12);
    close->setFlat(true);
    close->setFocusPolicy(Qt::NoFocus);
    close->setAutoDefault(false);
    m_title->setTextFormat(Qt::PlainText);
    m_title->setAttribute(Qt::WA_TransparentForMouseEvents); // the box is dragged by its title
    m_top->setFixedHeight(41);
    auto *top = form::row(m_top, 0, {0, 0, 0, 2});
    top->addWidget(m_title, 1, Qt::AlignBottom);
    top->addWidget(close);
    column->addWidget(m_top);

    m_icon->setFixedSize(22, 20);
    m_description->setTextFormat(Qt::PlainText);
    m_description->setWordWrap(true);
    auto *message = form::row(nullptr, 8, {0, 6, 13, 0});
    message->addWidget(m_icon);
    // The text takes all the width beside the icon, and wraps there.
    message->addWidget(m_description, 1);
    column->addLayout(message, 1);

    auto *buttons = form::row(nullptr, 16, {0, 16, 16, 16});
    buttons->addStretch();
    for (QPushButton *button : {m_confirm, m_cancel}) {
        button->setMinimumWidth(56);
        button->setFixedHeight(30);
        button->setAutoDefault(false); // a stray Return must not confirm a question
        buttons->addWidget(button);
    }
    column->addLayout(buttons);

    connect(close, &QPushButton::clicked, this, [this] { closeWith(MessageCancelled); });
    connect(m_confirm, &QPushButton::clicked, this, [this] { closeWith(MessageConfirmed); });
    connect(m_cancel, &QPushButton::clicked, this, [this] { closeWith(MessageCancelled); });
}

void QvMessageBox::setTextFormat(Qt::TextFormat format)
{
    // Needed before setInfo(), because that measures the height with the format in force.
    m_description->setTextFormat(format);
}

void QvMessageBox::setInfo(int type, const QString &title, const QString &text, bool showCancel, bool showConfirm)
{
    m_description->setText(text);
    m_title->setText(title);
    // Both buttons are shown or hidden before the height is measured, since the layout leaves out
    // hidden ones.
    m_confirm->setVisible(showConfirm);
    // Return may confirm a mere notice. As soon as there is something to cancel, no button is the
    // default.
    m_confirm->setDefault(showConfirm && !showCancel);
    m_cancel->setVisible(showCancel);
    // The type serves as the key into g_messageIcons, so it must have an entry there.
    m_icon->setPixmap(QIcon(g_messageIcons.at(type)).pixmap(m_icon->size()));

    // A long text makes the box taller.
    ensurePolished();
    // The height the layout needs at a width of 420, kept from 160 to 600: 130 becomes 160, 240
    // stays, 900 becomes 600.
    setMaximumSize(boxWidth, qBound(usualHeight, heightForWidth(boxWidth), 600));
}

void QvMessageBox::closeWith(int result)
{
    // Stored before the signal, so that a receiver can already read result().
    m_result = result;
    emit signalClose();
}
