/*
 * Builds a dialog frame once, in the constructor, around an empty body layout that a subclass
 * fills through body(). The confirm button runs the subclass's confirm(), which can report a
 * problem with showError(). Cancel and the close button only emit signalClose: the panel does not
 * close itself, so whoever holds it has to react.
 */
#include "DialogPanel.h"

#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"

#include <QLabel>
#include <QPushButton>
#include <QVariant>

namespace {

constexpr auto styles = R"(
#fm_Background { background: white; border-radius: 6px; }
#lab_Title { font-size: 16px; color: #2B3A4A; }
#pBtn_Close { border-image: url(:/UICommon/Assert/Image/close.png); }
QAbstractSpinBox { border: 1px solid #D0D9E4; border-radius: 4px; padding-left: 6px; }
QAbstractSpinBox:focus { border-color: #26A5FF; }
#lab_Hint { color: #7D8B99; font-size: 12px; }
#lab_Error { color: #F84714; font-size: 12px; })";

} // namespace

DialogPanel::DialogPanel(const QString &title, const QString &confirmText, QWidget *parent)
    : QWidget(parent)
    , m_titleBar(form::named<QWidget>("wgt_Top"))
    , m_body(form::column(nullptr, 12))
    , m_error(form::named<QLabel>("lab_Error"))
{
    setStyleSheet(styles);
    auto *caption = form::named<QLabel>("lab_Title", title);
    caption->setAttribute(Qt::WA_TransparentForMouseEvents); // the dialog is dragged by its title
    auto *closeButton = form::named<CloseButton>("pBtn_Close");
    closeButton->setFixedSize(12, 12);
    // A click on it leaves the keyboard focus in the input field, and Tab passes it by.
    closeButton->setFocusPolicy(Qt::NoFocus);
    m_titleBar->setFixedHeight(54);
    auto *top = form::row(m_titleBar);
    top->addWidget(caption, 1);
    top->addWidget(closeButton);

    auto *confirmButton = form::named<QPushButton>("pBtn_Confirm", confirmText);
    auto *cancelButton = form::named<QPushButton>("pBtn_Cancel", tr("Cancel"));
    confirmButton->setProperty("primary", true);
    // Qt honours this only inside a QDialog, where Enter then clicks the button.
    confirmButton->setDefault(true);
    m_error->setWordWrap(true);
    auto *bottom = form::row(nullptr, 12, {0, 18, 0, 0});
    // The stretch gives the error all the width left of the buttons; with word wrap a long message
    // grows downwards instead of pushing them aside.
    bottom->addWidget(m_error, 1);
    for (QPushButton *button : {confirmButton, cancelButton}) {
        button->setMinimumWidth(84);
        button->setFixedHeight(32);
        bottom->addWidget(button);
    }

    auto *column = form::column(form::panel(this), 0, {24, 0, 24, 20});
    column->addWidget(m_titleBar);
    // The body layout was made without a parent and gets its place and owner here.
    column->addLayout(m_body, 1);
    column->addLayout(bottom);

    // The call is virtual, so a click reaches the subclass's override although the connection is
    // made in the base constructor.
    connect(confirmButton, &QPushButton::clicked, this, &DialogPanel::confirm);
    connect(cancelButton, &QPushButton::clicked, this, &DialogPanel::signalClose);
    connect(closeButton, &QPushButton::clicked, this, &DialogPanel::signalClose);
}

void DialogPanel::showError(const QString &text)
{
    m_error->setText(text);
}
