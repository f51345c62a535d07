/*
 * Builds a frameless dialog with an icon, a title, a wrapped description and two buttons, whose
 * clicks end it as accepted or rejected. The caller sets the texts, runs the dialog and then asks
 * isCancelled(), which reads the dialog's result. The width is fixed, while setText() fits the
 * height to the description.
 */
#include "app/rights/AuthMessageBox.h"

#include "widgets/FormParts.h"

#include <QLabel>
#include <QPushButton>

namespace {

constexpr QSize boxSize(424, 200);

constexpr auto styles = R"(
QFrame#fm_Background { background: white; border: 1px solid #D9E0EB; border-radius: 4px; }
QLabel#label { border-image: url(:/UICommon/Assert/Image/ico_tip.png); }
QLabel#lab_Title { font-size: 18px; }
QLabel#lab_Desc { font-size: 14px; color: #666666; }
QPushButton { border: 1px solid #DDDDDD; border-radius: 5px; font-size: 13px; padding: 0 12px; }
QPushButton#pBtn_Confirm { background: #26A5FF; color: white; }
QPushButton#pBtn_Confirm:hover { background: #52B8FF; }
QPushButton#pBtn_Confirm:pressed { background: #0093E5; }
QPushButton#pBtn_Cancel { background: white; color: #666666; }
QPushButton#pBtn_Cancel:hover { border-color: #26A5FF; color: #26A5FF; }
QPushButton#pBtn_Cancel:pressed { border-color: #0093E5; color: #0093E5; })";

} // namespace

AuthMessageBox::AuthMessageBox(QWidget *parent)
    : QDialog(parent)
    , m_title(form::named<QLabel>("lab_Title"))
    , m_description(form::named<QLabel>("lab_Desc"))
    , m_cancel(form::named<QPushButton>("pBtn_Cancel", tr("我知道了")))
    , m_confirm(form::named<QPushButton>("pBtn_Confirm", tr("立刻认证")))
{
    setObjectName("AuthMessageBox");
    setWindowFlag(Qt::FramelessWindowHint);
    setStyleSheet(styles);
    setFixedSize(boxSize);
    auto *column = form::column(form::panel(this), 6, {20, 15, 20, 10});

    auto *icon = form::named<QLabel>("label");
    icon->setFixedSize(25, 25);
    m_title->setFixedHeight(41);
    auto *top = form::row(nullptr, 8);
    top->addWidget(icon);
    top->addWidget(m_title, 1);
    column->addLayout(top);

    // Otherwise QLabel guesses the format, and a text that looks like markup would be shown as
    // rich text.
    m_description->setTextFormat(Qt::PlainText);
    m_description->setWordWrap(true);
    column->addWidget(m_description, 1);

    auto *buttons = form::row(nullptr, 16, {0, 10, 0, 10});
    buttons->addStretch();
    for (QPushButton *button : {m_cancel, m_confirm}) {
        button->setMinimumWidth(65);
        button->setFixedHeight(30);
        // In a dialog, push buttons are auto-default, so the Enter key would press one. Switched
        // off, Enter does not confirm by accident.
        button->setAutoDefault(false);
        buttons->addWidget(button);
    }
    column->addLayout(buttons);

    connect(m_cancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(m_confirm, &QPushButton::clicked, this, &QDialog::accept);
}

void AuthMessageBox::setText(const QString &title, const QString &description)
{
    m_title->setText(title);
    m_description->setText(description);
    // Applies the style sheet now. Before the first show the labels may still have their default
    // fonts, and the height below would be measured with the wrong sizes.
    ensurePolished();
    // A text that needs 260 pixels gives a height of 260, one that needs 150 keeps 200. The latter
    // also holds if the layout reports no height for the width, which yields -1. A shorter text
    // later shrinks the box again.
    setFixedHeight(qMax(boxSize.height(), heightForWidth(boxSize.width())));
}

void AuthMessageBox::setConfirmText(const QString &text)
{
    m_confirm->setText(text);
}

void AuthMessageBox::setCancelVisible(bool visible)
{
    // The stretch before the buttons keeps the other one at the right. Escape still rejects the
    // dialog when this button is hidden.
    m_cancel->setVisible(visible);
}
