/*
 * Builds the card that dialogs share and the small widgets that go into it. The constructor puts a
 * title bar above an empty body layout, which the dialog then fills. The make functions take no
 * parent, since a layout hands its widgets to the widget on which it is installed.
 */
#include "widgets/frames/DialogCard.h"

#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"

#include <QGraphicsDropShadowEffect>
#include <QGuiApplication>
#include <QIcon>
#include <QInputMethod>
#include <QLabel>
#include <QPushButton>

namespace {

// A label gets its look from its dynamic property "role". A rule that names a role is more
// specific than the plain QLabel rule and wins over it.
constexpr auto cardStyles = R"(
#wgt_bg { background: white; border-radius: 6px; }
QLabel, QCheckBox { color: #36414C; font-size: 14px; }
QLabel[role="title"] { font-size: 18px; font-weight: 600; }
QLabel[role="status"] { font-size: 18px; }
QLabel[role="caption"] { font-size: 15px; font-weight: 600; }
QLabel[role="hint"] { color: #5C6166; font-size: 12px; })";

} // namespace

DialogCard::DialogCard(QWidget *owner, const QString &titleText)
    : frame(form::panel(owner, "wgt_bg", shadowWidth))
    , title(makeLabel("labelTitle", titleText))
    , closeButton(makeCloseButton("pBtnClose"))
    , body(form::column(nullptr, 10, {24, 12, 24, 20}))
{
    frame->setStyleSheet(cardStyles);
    addDropShadow(frame, QColor(0, 0, 0, 100), shadowWidth);
    // A style sheet does not notice by itself when a property changes on a styled widget, so the
    // role is set before the title joins the frame.
    title->setProperty("role", "title");

    auto *titleBar = form::row(nullptr, 6, {24, 14, 14, 0});
    titleBar->addWidget(title, 1);
    titleBar->addWidget(closeButton);
    auto *column = form::column(frame);
    column->addLayout(titleBar);
    // The stretch gives the body all spare height, so the title bar stays as low as its contents
    // allow.
    column->addLayout(body, 1);
}

QLabel *makeLabel(const char *name, const QString &text)
{
    auto *label = form::named<QLabel>(name, text);
    label->setTextFormat(Qt::PlainText);
    return label;
}

QLabel *makeImage(const char *name, const QString &file, const QSize &size)
{
    auto *label = form::named<QLabel>(name);
    label->setFixedSize(size);
    // QIcon may return a smaller pixmap than requested; the fixed size keeps the label's place in
    // the layout the same.
    label->setPixmap(QIcon(file).pixmap(size));
    return label;
}

QPushButton *makeButton(const char *name, const QString &text, const QSize &minimumSize)
{
    auto *button = form::named<QPushButton>(name, text);
    // The default argument is a size of -1 by -1, which is not valid and leaves the button its
    // natural minimum.
    if (minimumSize.isValid())
        button->setMinimumSize(minimumSize);
    button->setFocusPolicy(Qt::TabFocus);
    // By mouse it leaves the focus to the text field, where an input method may still be composing the last word.
    QObject::connect(button, &QPushButton::pressed, [] { QGuiApplication::inputMethod()->commit(); });
    return button;
}

QPushButton *makePrimaryButton(const char *name, const QString &text, const QSize &minimumSize)
{
    QPushButton *button = makeButton(name, text, minimumSize);
    button->setProperty("primary", true);
    return button;
}

QPushButton *makeCloseButton(const char *name)
{
    auto *button = form::named<CloseButton>(name);
    button->setIcon(QIcon(":/Orvane/Assets/Image/close.png"));
    button->setFixedSize(26, 26);
    // Neither a click nor the Tab key moves the focus here, so it stays in the field being edited.
    button->setFocusPolicy(Qt::NoFocus);
    button->setStyleSheet("QPushButton { border: none; border-radius: 4px; background: transparent; }"
                          "QPushButton:hover { background: #F5F5F5; }");
    return button;
}

void addDropShadow(QWidget *widget, const QColor &colour, int blurRadius)
{
    // The widget takes ownership of the effect and deletes the one it had before, as it can have
    // only one.
    auto *shadow = new QGraphicsDropShadowEffect(widget);
    shadow->setOffset(0, 0);
    shadow->setColor(colour);
    shadow->setBlurRadius(blurRadius);
    widget->setGraphicsEffect(shadow);
}
