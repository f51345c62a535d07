#include "app/login/LoginForm.h"

#include "globals/ClientVersion.h"
#include "widgets/FormParts.h"

#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMovie>
#include <QPropertyAnimation>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpressionValidator>
#include <QTimer>

namespace {

constexpr int fieldWidth = 280;

constexpr auto styles = R"(
#loginBackground { border-image: url(:/Image/back.png); border-width: 8px; }
#Wgt_loginPic { border-image: url(:/Orvane/Assets/Image/Login_pic.png); }
#pLabel_version { font-size: 16px; color: #fefefe; }
#pBtnClose { border-image: url(:/Orvane/Assets/Image/ico_close.png); }
#pBtnClose:hover { border-image: url(:/Orvane/Assets/Image/ico_close_hover.png); }
#m_Title { font-size: 26px; font-weight: 600; color: rgb(26,171,255); }
#m_TelBox, #m_VerCodeBox_2 { border-bottom: 1px solid #d8d8d8; }
#label_Tel, #label_VerCode { font-size: 13px; color: #7D8B99; }
#pBtn_VerCode { border: none; font-size: 15px; color: #0084db; }
#pBtn_VerCode:disabled { color: rgb(198,198,198); }
#pBtn_PassWord { border-image: url(:/Orvane/Assets/Image/psw_close.png); }
#pBtn_PassWord:checked { border-image: url(:/Orvane/Assets/Image/psw_open.png); }
#m_ErrorMess { font-size: 12px; color: #F84714; }
#m_ErrorMess:disabled { color: #7D8B99; }
#m_pBtnLogin {
    background: #26A5FF;
    border: none; border-radius: 18px; font-size: 18px; font-weight: bold; color: white;
}
#m_pBtnLogin:disabled { background: rgb(204,204,204); }
#pBtn_Agree { spacing: 0; }
#pBtn_Agree::indicator { width: 18px; height: 18px; }
#label_4, #label_5 { color: #7D8B99; }
#pBtn_Policy, #pBtn_Inform { border: none; color: #0084db; }
#pBtn_Policy:focus, #pBtn_Inform:focus, #pBtn_VerCode:focus { text-decoration: underline; })";

constexpr auto emptyFieldStyle = "QLineEdit{border:none;padding:0px;font-size:15px;font-weight:normal;}";
constexpr auto filledFieldStyle = "QLineEdit{border:none;padding:0px;font-size:16px;font-weight:bold;}";

QPushButton *createButton(const char *name, const QString &text = {})
{
    auto *button = form::named<QPushButton>(name, text);
    button->setCursor(Qt::PointingHandCursor);
    button->setFocusPolicy(Qt::TabFocus);
    return button;
}

QLineEdit *createField(const char *name, const QString &placeholder)
{
    auto *field = form::named<QLineEdit>(name);
    field->setFixedHeight(24);
    field->setPlaceholderText(placeholder);
    field->setStyleSheet(emptyFieldStyle);
    QObject::connect(field, &QLineEdit::textChanged, field, [field](const QString &text) {
        field->setStyleSheet(text.isEmpty() ? emptyFieldStyle : filledFieldStyle);
    });
    return field;
}

void acceptOnly(QLineEdit *field, const char *pattern)
{
    field->setValidator(new QRegularExpressionValidator(QRegularExpression(pattern), field));
}

QWidget *createBox(const char *name, QLabel *caption, QWidget *field, QWidget *button = nullptr)
{
    auto *box = form::named<QWidget>(name);
    box->setFixedSize(fieldWidth, 66);
    auto *row = form::row(nullptr, 4);
    row->addWidget(field, 1);
    if (button)
        row->addWidget(button);
    auto *column = form::column(box, 6, {0, 8, 0, 8});
    column->addWidget(caption);
    column->addLayout(row);
    return box;
}

} // namespace

LoginForm::LoginForm(QWidget *window, bool withPassword) : m_window(window)
{
    window->setFixedSize(800, 485);
    window->setStyleSheet(styles);

    auto *title = form::named<QLabel>("m_Title", tr("欢迎登录"));
    title->setFixedHeight(46);
    m_pBtnLogin = createButton("m_pBtnLogin", tr("登录"));
    m_pBtnLogin->setFixedSize(fieldWidth, 36);

    auto *row = form::row(form::panel(window, "loginBackground"));
    auto *content = form::named<QWidget>("Wgt_loginCont");
    row->addWidget(createImagePanel());
    row->addWidget(content);

    auto *column = form::column(content, 0, {42, 64, 42, 0});
    column->addWidget(title);
    column->addSpacing(20);
    column->addWidget(createPhoneBox());
    column->addSpacing(10);
    column->addWidget(createCredentialBox(withPassword));
    column->addLayout(createErrorLine());
    column->addWidget(m_pBtnLogin);
    column->addSpacing(10);
    column->addWidget(createAgreement());
    column->addStretch();

    QPushButton *close = createButton("pBtnClose");
    close->setParent(window);
    close->setGeometry(760, 14, 26, 26);
    close->setFocusPolicy(Qt::NoFocus);
}

QWidget *LoginForm::createImagePanel()
{
    auto *panel = form::named<QWidget>("Wgt_loginPic");
    panel->setFixedSize(420, 469);
    form::column(panel, 0, {16, 0, 16, 14})
        ->addWidget(form::named<QLabel>("pLabel_version", tr("Version number:") + 'V' + g_clientVersion), 0,
                    Qt::AlignBottom | Qt::AlignHCenter);
    return panel;
}

QWidget *LoginForm::createPhoneBox()
{
    lineEdit_Tel = createField("lineEdit_Tel", tr("请输入手机号码"));
    acceptOnly(lineEdit_Tel, "^[0-9]{11}$");
    return createBox("m_TelBox", form::named<QLabel>("label_Tel", tr("手机号码")), lineEdit_Tel);
}

QWidget *LoginForm::createCredentialBox(bool withPassword)
{
    auto *caption = form::named<QLabel>("label_VerCode", withPassword ? tr("password") : tr("Verification code"));
    lineEdit_VerCode = createField("lineEdit_VerCode", withPassword ? tr("Please enter your password")
                                                                    : tr("Please enter the verification code"));
    pBtn_VerCode = createButton("pBtn_VerCode", tr("发送验证码"));
    if (!withPassword) {
        acceptOnly(lineEdit_VerCode, "^[0-9]{6}$");
        return createBox("m_VerCodeBox_2", caption, lineEdit_VerCode, pBtn_VerCode);
    }

    pBtn_VerCode->setParent(m_window);
    pBtn_VerCode->hide();
    lineEdit_VerCode->setEchoMode(QLineEdit::Password);
    QPushButton *reveal = createButton("pBtn_PassWord");
    reveal->setFixedSize(20, 15);
    reveal->setCheckable(true);
    QObject::connect(reveal, &QPushButton::toggled, lineEdit_VerCode, [field = lineEdit_VerCode](bool revealed) {
        field->setEchoMode(revealed ? QLineEdit::Normal : QLineEdit::Password);
    });
    return createBox("m_VerCodeBox_2", caption, lineEdit_VerCode, reveal);
}

QBoxLayout *LoginForm::createErrorLine()
{
    m_ErrorMessIcon = form::named<QLabel>("m_ErrorMessIcon");
    m_ErrorMessIcon->setFixedSize(14, 48);
    m_ErrorMess = form::named<QLabel>("m_ErrorMess");
    m_ErrorMess->setFixedHeight(48);
    m_ErrorMess->setTextFormat(Qt::PlainText);
    m_ErrorMess->setWordWrap(true);
    m_spinner = new QMovie(":/Orvane/Assets/Image/Common/ico_waiting.gif", {}, m_ErrorMessIcon);
    m_spinner->setScaledSize({14, 14});
    for (const QLineEdit *field : {lineEdit_Tel, lineEdit_VerCode}) {
        QObject::connect(field, &QLineEdit::textChanged, m_ErrorMess, [this] {
            if (m_ErrorMess->isEnabled())
                showError({});
        });
    }

    auto *row = form::row(nullptr, 6);
    row->addWidget(m_ErrorMessIcon);
    row->addWidget(m_ErrorMess, 1);
    return row;
}

QWidget *LoginForm::createAgreement()
{
    pBtn_Agree = form::named<QRadioButton>("pBtn_Agree");
    pBtn_Agree->setFixedSize(18, 18);
    pBtn_Agree->setAutoExclusive(false);
    pBtn_Agree->setCursor(Qt::PointingHandCursor);
    pBtn_Agree->setFocusPolicy(Qt::TabFocus);

    auto *box = form::named<QWidget>("m_AgreeBox_2");
    box->setFixedSize(fieldWidth, 30);
    auto *row = form::row(box, 3);
    row->addWidget(pBtn_Agree);
    row->addWidget(form::named<QLabel>("label_4", tr("登录即代表同意")));
    row->addWidget(createButton("pBtn_Policy", tr("隐私政策")));
    row->addWidget(form::named<QLabel>("label_5", tr("和")));
    row->addWidget(createButton("pBtn_Inform", tr("管理员义务告知")));
    row->addStretch();
    return box;
}

void LoginForm::showError(const QString &text)
{
    m_ErrorMessIcon->setPixmap(text.isEmpty() ? QPixmap()
                                              : QIcon(":/Orvane/Assets/Image/HomeMenu/ico_tips.png").pixmap(14, 14));
    m_ErrorMess->setEnabled(true);
    m_ErrorMess->setText(text);
    m_spinner->stop();
}

void LoginForm::showWaiting(const QString &text)
{
    m_ErrorMessIcon->setMovie(m_spinner);
    m_ErrorMess->setEnabled(false); // in grey
    m_ErrorMess->setText(text);
    m_spinner->start();
}

void LoginForm::showCodeSentNote()
{
    auto *note = form::named<QDialog>("codeSentNote", m_window,
                                      Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus);
    note->setAttribute(Qt::WA_DeleteOnClose);
    note->setAttribute(Qt::WA_QuitOnClose, false); // it may close just before the main window is shown
    note->setStyleSheet("QDialog { background-color:#f0f9eb; } QLabel { font-size:16px; color:#3B8526; }");
    note->setFixedSize(320, 40);

    auto *icon = new QLabel;
    icon->setPixmap(QIcon(":/Orvane/Assets/Image/checked.png").pixmap(16, 16));
    auto *row = form::row(note, 8);
    row->setAlignment(Qt::AlignCenter);
    row->addWidget(icon);
    row->addWidget(new QLabel(tr("The verification code was sent successfully") + '!'));

    auto *fadeIn = new QPropertyAnimation(note, "windowOpacity", note);
    fadeIn->setStartValue(0.0);
    fadeIn->setEndValue(1.0);
    fadeIn->setDuration(1000);
    fadeIn->start();
    note->move(m_window->mapToGlobal({(m_window->width() - note->width()) / 2, 20}));
    note->show();
    QTimer::singleShot(3000, note, &QWidget::close);
}
