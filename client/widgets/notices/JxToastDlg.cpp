/*
 * Builds a light toast once and fills it for each message. The constructor fixes the frame, the
 * shadow and the size limits; setInfo() then sets icon and text, derives the size from the text,
 * shows the box and schedules its closing. The window flags keep it from taking the focus from the
 * page.
 */
#include "widgets/notices/JxToastDlg.h"

#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

#include <QGraphicsDropShadowEffect>
#include <QIcon>
#include <QLabel>
#include <QTimer>

#include <iterator>

namespace {

// By ToastType.
const char *const icons[] = {
    ":/UICommon/Assert/Image/toast_icon_done.svg",    ":/UICommon/Assert/Image/toast_icon_error.svg",
    ":/UICommon/Assert/Image/toast_icon_warn.svg",    ":/UICommon/Assert/Image/toast_icon_info.svg",
    ":/UICommon/Assert/Image/toast_icon_waiting.svg",
};

constexpr int shortestWrappedText = 14;
constexpr int wrappedWidth = 300;

constexpr auto styles = R"(
QDialog#JxToastDlg { background: rgba(0,0,0,0); border: none; border-radius: 5px; }
QFrame#frame {
    background: qlineargradient(x1:0, y1:0, x2:0, y2:1, stop:0 #FFFFFF, stop:1 #EEF1F4);
    border-radius: 8px;
    border: 1px solid #D4DCE5;
}
QLabel#label_text { color: #3D5266; font-size: 14px; })";

} // namespace

JxToastDlg::JxToastDlg(QWidget *parent)
    : QDialog(parent, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus)
    , m_icon(form::named<QLabel>("label_icon"))
    , m_text(form::named<QLabel>("label_text"))
{
    setObjectName("JxToastDlg");
    makeTranslucent(this);
    setStyleSheet(styles);
    setMinimumSize(200, 50);
    setMaximumSize(400, 200);
    resize(267, 50);

    m_icon->setMaximumSize(30, 30);
    // Rich text is needed for the line height that setInfo() sets, which is why the text is
    // escaped there.
    m_text->setTextFormat(Qt::RichText);
    m_text->setWordWrap(true);
    m_text->setMargin(10);
    m_text->setIndent(0);

    QFrame *frame = form::panel(this, "frame", 5);
    auto *row = form::row(frame, 0, {15, 0, 5, 0});
    row->addStretch();
    row->addWidget(m_icon);
    row->addWidget(m_text);
    row->addStretch();

    auto *shadow = new QGraphicsDropShadowEffect(frame);
    shadow->setOffset(0, 0);
    shadow->setColor("#759CB8");
    shadow->setBlurRadius(10);
    frame->setGraphicsEffect(shadow);
}

void JxToastDlg::setInfo(int type, QString text, int seconds)
{
    if (type >= 0 && type < int(std::size(icons)))
        m_icon->setPixmap(QIcon(icons[type]).pixmap(20, 20));

    // Kept apart from the label, which holds markup, so that text() returns what the caller
    // passed.
    m_plainText = text;
    m_text->setText("<p style='line-height:22px'>" + text.toHtmlEscaped());
    // Applies the style sheet's font, without which the next measurement would use the wrong one.
    m_text->ensurePolished();
    // A label that wraps would break even a short text, and prefers a narrow column to the room it is given.
    const int lineWidth = m_text->fontMetrics().horizontalAdvance(text) + 2 * m_text->margin() + 2;
    // At most 300 - 56 = 244 pixels; a longer line wraps. A text 100 pixels wide gets 100 + 20 + 2
    // = 122.
    m_text->setFixedWidth(std::min(lineWidth, wrappedWidth - 56));

    // From 14 characters on, the box has the full width. A shorter text with a label of 122 pixels
    // gives 242; the limits from the constructor still apply.
    const int width = text.size() >= shortestWrappedText ? wrappedWidth : m_text->width() + 120;
    resize(width, m_text->heightForWidth(m_text->width()) + 16);
    show();
    // With the toast as context, the timer does nothing once the toast is deleted.
    if (seconds != untilClosed)
        QTimer::singleShot(seconds * 1000, this, &QWidget::close);
}
