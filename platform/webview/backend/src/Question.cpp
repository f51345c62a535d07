#include "Question.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>

namespace webview {

namespace {

// A longer text would push the buttons off the screen.
constexpr int longestMessage = 1000;
constexpr int maxLines = 15;

QString shortened(const QString &message)
{
    return message.left(longestMessage).section('\n', 0, maxLines - 1);
}

} // namespace

Question::Question(Kind kind, const QString &site, const QString &message, const QString &answer, QWidget *parent)
    : QDialog(parent), m_answer(new QLineEdit(answer)), m_silence(new QCheckBox)
{
    setObjectName("pageQuestion");
    setWindowTitle(site);
    auto *text = new QLabel(shortened(message));
    text->setObjectName("message");
    text->setTextFormat(Qt::PlainText);
    text->setWordWrap(true);
    text->setMinimumWidth(320);
    m_silence->setObjectName("silence");
    m_silence->setText(tr("Don't let this page ask again"));
    m_silence->hide();
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    if (kind != Alert)
        buttons->addButton(QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(20, 20, 20, 16);
    column->setSpacing(14);
    for (QWidget *part : std::initializer_list<QWidget *>{text, m_answer, m_silence, buttons})
        column->addWidget(part);
    m_answer->setVisible(kind == Prompt);
}

void Question::offerSilence()
{
    m_silence->show();
}

bool Question::isSilenceChosen() const
{
    return m_silence->isChecked();
}

QString Question::answer() const
{
    return m_answer->text();
}

} // namespace webview
