/*
 * Tells the operator that a page is not available, on a centred card. The base builds the card;
 * the panel adds a close button and a least size, and the window turns that panel into a dialog
 * window. The button only emits signalClose, which the window answers by hiding.
 */
#include "widgets/notices/UnavailablePage.h"

#include "widgets/FormParts.h"

#include <QIcon>
#include <QLabel>
#include <QPushButton>
#include <QVariant>

namespace {

constexpr auto styles = R"(
QFrame#unavailableCard { background: white; border: none; border-radius: 8px; }
QLabel { border: none; }
QLabel#unavailableTitle { color: #2B3A4A; font-size: 18px; }
QLabel#unavailableText { color: #7D8B99; font-size: 14px; })";

} // namespace

UnavailablePage::UnavailablePage(QWidget *parent) : QWidget(parent)
{
    setStyleSheet(styles);
    auto *column = form::column(form::panel(this, "unavailableCard"), 10, {32, 28, 32, 28});
    column->setAlignment(Qt::AlignCenter);

    auto *icon = new QLabel;
    icon->setPixmap(QIcon(":/UICommon/Assert/Image/nopic.png").pixmap(112, 96));
    for (QLabel *label : {icon, form::named<QLabel>("unavailableTitle", tr("Not available yet")),
                          form::named<QLabel>("unavailableText", tr("This version does not include this page."))})
        column->addWidget(label, 0, Qt::AlignHCenter);
}

void UnavailablePage::addCloseButton()
{
    auto *button = form::named<QPushButton>("unavailableClose", tr("Close"));
    button->setProperty("primary", true);
    connect(button, &QPushButton::clicked, this, &UnavailablePage::signalClose);

    // Finds the card by the name the constructor gave it. The cast relies on form::column() having
    // set a vertical layout there.
    auto *column = static_cast<QVBoxLayout *>(findChild<QFrame *>("unavailableCard")->layout());
    column->addSpacing(8);
    column->addWidget(button, 0, Qt::AlignHCenter);
}

UnavailablePanel::UnavailablePanel(QWidget *parent) : UnavailablePage(parent)
{
    addCloseButton();
    setMinimumSize(400, 280);
}

UnavailableWindow::UnavailableWindow(QWidget *parent) : UnavailablePanel(parent)
{
    // Makes it a window even when it has a parent.
    setWindowFlags(Qt::Dialog);
    // Closing it must not end the client when no other window is open.
    setAttribute(Qt::WA_QuitOnClose, false);
    // Hidden, not deleted, so that it can be shown again.
    connect(this, &UnavailablePage::signalClose, this, &QWidget::hide);
}
