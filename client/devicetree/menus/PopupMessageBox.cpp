/*
 * Asks the user to confirm a removal and reports the choice through two callbacks. Both buttons
 * lead to finish, which runs the matching callback and then closes the parent frame, unless the
 * callback returns false.
 */
#include "PopupMessageBox.h"

#include "widgets/FormParts.h"

#include <QLabel>
#include <QPointer>
#include <QPushButton>

namespace {

const char styleSheetText[] = R"(
PopupMessageBox { background: #FFFFFF; }
QPushButton { background: #FFFFFF; border: none; }
#pBtn_OK, #pBtn_Cancel { border: 1px solid #DDDDDD; border-radius: 12px; }
#pBtn_OK:hover, #pBtn_Cancel:hover { border-color: #26A5FF; color: #26A5FF; }
#pBtn_OK:pressed, #pBtn_Cancel:pressed { border-color: #0093E5; color: #0093E5; }
)";

} // namespace

PopupMessageBox::PopupMessageBox(QWidget *parent)
    : QFrame(parent), m_question(form::named<QLabel>("label", tr("Are You Sure To Remove Device?"), this))
{
    setObjectName("PopupMessageBox");
    setWindowTitle(tr("PopupMessageBox"));
    setStyleSheet(styleSheetText);
    resize(250, 140);

    auto *warning = form::named<QPushButton>("pBtn_Videotape", this);
    warning->setIcon(QIcon(":/Orvane/Assets/Image/Common/ico_warning.png"));
    warning->setIconSize({24, 24});
    warning->setFixedSize(35, 36);
    warning->setFocusPolicy(Qt::NoFocus);
    auto *questionRow = form::row(nullptr, 6);
    questionRow->addWidget(warning);
    questionRow->addWidget(m_question);

    auto *cancel = form::named<QPushButton>("pBtn_Cancel", tr("Cancel"), this);
    auto *ok = form::named<QPushButton>("pBtn_OK", tr("OK "), this);
    auto *buttonRow = form::row(nullptr, 6);
    for (QPushButton *button : {cancel, ok}) {
        button->setFixedHeight(30);
        buttonRow->addWidget(button);
    }
    // The callback is read at the click, so it may be set or replaced after construction.
    connect(cancel, &QPushButton::clicked, this, [this] { finish(cancelCallback); });
    connect(ok, &QPushButton::clicked, this, [this] { finish(okCallback); });

    auto *column = form::column(this, 6, {16, 16, 16, 16});
    column->addLayout(questionRow);
    column->addLayout(buttonRow);
    adjustWidth();
}

void PopupMessageBox::adjustWidth()
{
    // Only the width follows the text: a question 200 pixels wide gives 330, and the height stays
    // as it was.
    resize(m_question->fontMetrics().horizontalAdvance(m_question->text()) + 130, height());
}

void PopupMessageBox::finish(std::function<bool()> callback)
{
    // The callback may destroy the frame, which makes this pointer null. Without a parent there is
    // nothing to close.
    const QPointer<QWidget> frame = parentWidget();
    // A missing callback counts as agreement to close.
    if ((!callback || callback()) && frame)
        frame->close();
}
