#include "pages/devicesettings/osd/WgtCameraInfoEditAlert.h"

#include "pages/devicesettings/SettingsParts.h"
#include "widgets/FormParts.h"
#include "widgets/controls/JxRollingText.h"

#include <QKeyEvent>
#include <QPointer>
#include <QPushButton>
#include <QTextEdit>

#include <algorithm>

using form::named;

namespace {

const char look[] = R"(
WgtCameraInfoEditAlert { background: white; border: 1px solid #D9E0EB; border-radius: 4px; }
#fm_Title { border-bottom: 1px solid #EDF1F6; }
#lab_Title { font-size: 14px; font-weight: 600; color: #36414c; }
#text_Content { background: rgb(245, 248, 250); }
#lab_Tip1 { color: red; font-size: 12px; }
#pBtn_Confirm { padding: 0 12px; })";

constexpr int counterHeight = 13;

} // namespace

QString withoutWhitespace(QString text)
{
    const auto end = std::remove_if(text.begin(), text.end(), [](QChar character) { return character.isSpace(); });
    text.truncate(int(end - text.begin()));
    return text;
}

WgtCameraInfoEditAlert::WgtCameraInfoEditAlert(QWidget *parent)
    : QFrame(parent)
    , m_cornerTitle(named<QLabel>("lab_RightTitle"))
    , m_content(named<QTextEdit>("text_Content"))
    , m_tip(named<QLabel>("lab_Tip1"))
    , m_counter(named<JxRollingText>("lab_Counter", m_content))
{
    qRegisterMetaType<OSDLocationType>("OSDLocationType");
    setFixedWidth(648);
    setMinimumHeight(300);
    setMaximumHeight(442);
    setStyleSheet(look);
    settingsParts::addShadow(this);

    m_counter->setWindowFlags(Qt::Widget); // a child, so that it moves with the window
    m_counter->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_counter->setStyleSheet("color:rgb(125,125,125); font: 13px \"Arial\";");
    m_counter->setAlignment(Qt::AlignRight | Qt::AlignBottom);

    auto *const cancel = named<QPushButton>("pBtn_Cancel", tr("取消"));
    auto *const confirm = named<QPushButton>("pBtn_Confirm", tr("保存并应用"));
    confirm->setProperty("primary", true);
    QHBoxLayout *const buttons = form::row(nullptr, 10, {50, 0, 50, 10});
    buttons->addStretch();
    for (QPushButton *const button : {cancel, confirm}) {
        button->setFixedHeight(28);
        buttons->addWidget(button);
    }

    const settingsParts::TitleBar title = settingsParts::titleBar(tr("编辑视频展示信息"), 37);
    QVBoxLayout *const column = form::column(this);
    column->addWidget(title.frame);
    column->addWidget(createFields(), 1);
    column->addLayout(buttons);

    m_content->installEventFilter(this);
    connect(m_content, &QTextEdit::textChanged, this, &WgtCameraInfoEditAlert::enforceLimits);
    connect(title.close, &QPushButton::clicked, this, &WgtCameraInfoEditAlert::signalClose);
    connect(cancel, &QPushButton::clicked, this, &WgtCameraInfoEditAlert::signalClose);
    connect(confirm, &QPushButton::clicked, this, &WgtCameraInfoEditAlert::save);
    connect(this, &WgtCameraInfoEditAlert::signalClose, this, &WgtCameraInfoEditAlert::changeStackedWidgetIndex);
}

QWidget *WgtCameraInfoEditAlert::createFields()
{
    m_content->setAcceptRichText(false);
    m_content->setPlaceholderText(tr("Please enter the content"));
    m_tip->setWordWrap(true);
    m_tip->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    QVBoxLayout *const boxAndTip = form::column(nullptr, 7);
    for (QWidget *const part : std::initializer_list<QWidget *>{m_content, m_tip}) {
        part->setMinimumHeight(100);
        part->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
        boxAndTip->addWidget(part, 1);
    }

    QHBoxLayout *const row = form::row(nullptr);
    row->addWidget(named<QLabel>("lab_Content", tr("展示内容     ")), 0, Qt::AlignLeft | Qt::AlignTop);
    row->addLayout(boxAndTip, 1);

    auto *const fields = named<QWidget>("p_WgtInfo");
    QVBoxLayout *const column = form::column(fields, 7, {50, 7, 50, 7});
    column->addWidget(m_cornerTitle);
    column->addLayout(row, 1);
    return fields;
}

void WgtCameraInfoEditAlert::setOsdInfo(int type, QString text)
{
    m_location = OSDLocationType(type);
    m_cornerTitle->setText(isSingleLine() ? tr("Display location    lower left quarter")
                                          : tr("Display location    lower right quarter"));
    m_tip->setText(tip());
    m_content->setPlainText(text);
    m_content->moveCursor(QTextCursor::End);
    m_content->setFocus();
    showLength(text.size());
}

QString WgtCameraInfoEditAlert::tip() const
{
    const QStringList lines = {
        tr("*温馨提示："),
        (isSingleLine() ? tr("1. 最多输入%1个字符，不支持换行。") : tr("1. 最多输入%1个字符，支持换行。"))
            .arg(maximumLength()),
        isSingleLine() ? tr("2. 因设备配置不同，建议输入汉字不超过15个，否则可能会出现展示不全的情况。")
                       : tr("2. 因设备配置不同，建议每行输入汉字不超过15个，不超过5行，否则可能会出现展示不全的情况。"),
        tr("3. 因设备配置不同，建议不要输入特殊字符，否则可能会出现不展示或保存失败的情况。"), tr("感谢您的理解！")};
    return lines.join('\n');
}

void WgtCameraInfoEditAlert::enforceLimits()
{
    const QString typed = m_content->toPlainText();
    QString text = typed;
    int cursor = m_content->textCursor().position();
    if (isSingleLine()) {
        cursor = withoutWhitespace(text.left(cursor)).size();
        text = withoutWhitespace(text);
    }

    // What was typed or pasted last ends at the cursor. A stored text that is too long loses its end.
    if (const int excess = text.size() - maximumLength(); excess > 0) {
        const int end = cursor >= excess ? cursor : text.size();
        cursor = end - excess;
        if (cursor > 0 && text.at(cursor).isLowSurrogate())
            --cursor;
        text.remove(cursor, end - cursor);
    }

    if (text != typed) {
        const QSignalBlocker blocker(m_content);
        m_content->setPlainText(text);
        QTextCursor position = m_content->textCursor();
        position.setPosition(cursor);
        m_content->setTextCursor(position);
    }
    showLength(text.size());
}

void WgtCameraInfoEditAlert::showLength(int length)
{
    m_counter->setText(QString("%1/%2").arg(length).arg(maximumLength()));
}

bool WgtCameraInfoEditAlert::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        m_counter->setGeometry(0, m_content->height() - counterHeight - 4, m_content->width() - 20, counterHeight);
    if (event->type() == QEvent::KeyPress && isSingleLine() && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Return)
        return true;
    return QFrame::eventFilter(watched, event);
}

void WgtCameraInfoEditAlert::save()
{
    const QPointer<QObject> self(this); // the save waits in a nested event loop
    emit signalwillSaveOsd(m_location, m_content->toPlainText());
    if (self)
        emit signalClose();
}
