/*
 * Asks for the name and password of a Wi-Fi network and turns them into a QR code.
 * showOverMainWindow puts the form into a window that deletes itself when closed. Generating
 * checks both fields, builds the payload while they can still be read, closes the form and shows
 * the code in a second window. An error appears below the fields and goes away with the next edit.
 */
#include "DlgDistributionNetwork.h"

#include "cloudapi/text/WifiProvisioning.h"
#include "core/QvCore.h"
#include "devicetree/upcalls/MainWindow.h"
#include "globals/WifiPassword.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/frames/QvFramelessDialog.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/notices/QvDlgQRCode.h"

#include <Brannock/QvHostConfig.h>
#include <Brannock/QvInIConfig.h>
#include <Tervain/Singleton.h>

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QTimer>
#include <QToolTip>

namespace {

// The values 0 and 1 are handed to GenerateWifiQrPayload, so the order must not change.
enum CameraLanguage { Chinese, English };

// The selectors use the object names set in this file. A name changed in one place has to be
// changed in the other.
const char styleSheetText[] = R"(
DlgDistributionNetwork { background: #FAFAFA; }
#fm_Center { background: white; border-top: 1px solid #E5E5E5; border-bottom: 1px solid #E5E5E5; }
QLineEdit { border: 1px solid #CCCCCC; border-radius: 4px; font-size: 14px; padding: 0 10px; }
#lab_Name, #lab_Password { font-size: 14px; color: #666666; }
#lab_Verify { font-size: 16px; color: #333333; }
#lab_ErrorDesc { font-size: 12px; color: #FF4A40; }
#lab_IcoError { border-image: url(:/Orvane/Assets/Image/HomeMenu/ico_tips.png); }
#pBtn_Tip { border-image: url(":/Orvane/Assets/Image/LanPlay/ico_que mark.png"); }
#pBtn_Close { border-image: url(:/Orvane/Assets/Image/ico_close.png); }
#pBtn_Close:hover { border-image: url(:/Orvane/Assets/Image/ico_close_hover.png); }
#pBtn_GenerateQRCode { background: #26A5FF; border: none; border-radius: 18px; color: white; font-size: 14px; }
#pBtn_GenerateQRCode:hover { background: #52B8FF; }
#pBtn_Cancel { background: white; border: 1px solid #DDDDDD; border-radius: 18px; color: #666666; font-size: 14px; }
#pBtn_Cancel:hover { border-color: #26A5FF; color: #26A5FF; }
#pBtn_Cancel:pressed { border-color: #0093E5; color: #0093E5; }
)";

} // namespace

// The title bar, fields and error labels are created here and arranged by fillTitle and
// makeFields, which therefore rely on them being there.
DlgDistributionNetwork::DlgDistributionNetwork(QWidget *parent)
    : QFrame(parent)
    , m_title(form::named<QWidget>("wgt_Title", this))
    , m_name(form::named<QLineEdit>("lEdt_Name", this))
    , m_password(form::named<QLineEdit>("lEdt_Password", this))
    , m_errorIcon(form::named<QLabel>("lab_IcoError", this))
    , m_errorText(form::named<QLabel>("lab_ErrorDesc", this))
    , m_raiseTimer(new QTimer(this))
{
    setObjectName("DlgDistributionNetwork");
    setStyleSheet(styleSheetText);
    setFixedSize(397, 276);
    // Fires once, 50 ms after slotGenerateQRCode has started it, to bring the code to the front a
    // second time.
    m_raiseTimer->setSingleShot(true);
    m_raiseTimer->setInterval(50);
    fillTitle();

    auto *generate = form::named<QPushButton>("pBtn_GenerateQRCode", tr("Generate QR Code"), this);
    auto *cancel = form::named<QPushButton>("pBtn_Cancel", tr("Cancel"), this);
    connect(generate, &QPushButton::clicked, this, &DlgDistributionNetwork::slotGenerateQRCode);
    connect(cancel, &QPushButton::clicked, this, &DlgDistributionNetwork::signalClose);
    auto *buttons = form::row(nullptr, 16, {0, 14, 0, 14});
    buttons->setAlignment(Qt::AlignHCenter);
    for (QPushButton *button : {generate, cancel}) {
        button->setFixedSize(140, 36);
        buttons->addWidget(button);
    }

    auto *column = form::column(this);
    column->addWidget(m_title);
    column->addWidget(makeFields());
    column->addLayout(buttons);
}

void DlgDistributionNetwork::showOverMainWindow()
{
    auto *dialog = new QvFramelessDialog<DlgDistributionNetwork>(mainwindow::widget());
    // Nobody keeps a pointer to the window, so closing it has to free it together with the form.
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setResizable(false);
    dialog->setWindowModality(Qt::WindowModal); // alarms stay usable
    MoveToCenterOf(dialog, mainwindow::widget());
    dialog->show();
}

void DlgDistributionNetwork::fillTitle()
{
    auto *tip = form::named<QPushButton>("pBtn_Tip", m_title);
    tip->setFixedSize(12, 12);
    tip->setToolTip(tr("Only supports 2.4G WIFI"));
    QPushButton *close = form::named<CloseButton>("pBtn_Close", m_title);
    close->setFixedSize(26, 26);
    connect(close, &QPushButton::clicked, this, &DlgDistributionNetwork::signalClose);
    // Shows the hint on a click as well, without the wait for the pointer to rest on the button.
    connect(tip, &QPushButton::clicked, this, [tip] { QToolTip::showText(QCursor::pos(), tip->toolTip(), tip); });
    // Keeps the Tab key moving between the fields and the buttons below them.
    for (QPushButton *button : {tip, close})
        button->setFocusPolicy(Qt::NoFocus);

    m_title->setFixedHeight(47);
    // The left margin of 56 makes up for the right one of 20 and the close button of 26, so the
    // title sits close to the middle.
    auto *row = form::row(m_title, 5, {56, 0, 20, 0});
    row->addStretch();
    row->addWidget(form::named<QLabel>("lab_Verify", tr("Scanning Distribution Network"), m_title));
    row->addWidget(tip);
    row->addStretch();
    row->addWidget(close);
}

QWidget *DlgDistributionNetwork::makeFields()
{
    m_name->setFixedSize(218, 30);
    m_password->setFixedSize(218, 30);
    m_password->setEchoMode(QLineEdit::Password);
    m_password->setValidator(g_wifiPasswordValidator());
    m_errorIcon->setFixedSize(14, 14);
    // Starts without an error, which also hides the icon.
    showError({});
    // Editing either field removes the message, whichever field it was about.
    for (const QLineEdit *field : {m_name, m_password})
        connect(field, &QLineEdit::textChanged, this, [this] { showError({}); });
    auto *error = form::row(nullptr, 6);
    error->addWidget(m_errorIcon);
    error->addWidget(m_errorText, 1);

    auto *fields = form::named<QFrame>("fm_Center", this);
    fields->setFixedHeight(163);
    auto *grid = new QGridLayout(fields);
    grid->setContentsMargins(0, 33, 38, 0);
    grid->setHorizontalSpacing(16);
    grid->setVerticalSpacing(0);
    grid->addWidget(form::named<QLabel>("lab_Name", tr("Wifi name")), 0, 0, Qt::AlignRight);
    grid->addWidget(m_name, 0, 1);
    // Rows 1 and 3 are empty and serve as gaps. Margin, fields and gaps take 33 + 30 + 24 + 30 +
    // 10 = 127 of the 163 pixels, which leaves 36 for the error line.
    grid->setRowMinimumHeight(1, 24);
    grid->addWidget(form::named<QLabel>("lab_Password", tr("Wifi password")), 2, 0, Qt::AlignRight);
    grid->addWidget(m_password, 2, 1);
    grid->setRowMinimumHeight(3, 10);
    grid->addLayout(error, 4, 1);
    // The empty last row takes the spare height and the label column the spare width, so the
    // fields stay at the top right.
    grid->setRowStretch(5, 1);
    grid->setColumnStretch(0, 1);
    return fields;
}

// An empty text removes the message: icon and label appear and vanish together.
void DlgDistributionNetwork::showError(const QString &text)
{
    m_errorText->setText(text);
    m_errorText->setHidden(text.isEmpty());
    m_errorIcon->setHidden(text.isEmpty());
}

void DlgDistributionNetwork::slotGenerateQRCode()
{
    // The name is checked first, so if both fields are empty the message is about the name.
    if (m_name->text().isEmpty())
        return showError(tr("Wife name is empty"));
    if (m_password->text().isEmpty())
        return showError(tr("Wifi password is empty"));

    // Name and password are passed as UTF-8. Any language setting other than "chinese" gives
    // English.
    const std::string payload =
        qv::GenerateWifiQrPayload(m_name->text().toStdString(), m_password->text().toStdString(),
                                  qstrcmp(qv::GetLanguage(), "chinese") == 0 ? Chinese : English,
                                  Base::CSingleton<qv::QvHostConfig>::Instance()->isOverseas());
    using CodeDialog = QvFramelessDialog<QvDlgQRCode>;
    // The main window owns the code's window and may delete it while exec is running. The pointer
    // then becomes null, and deleting null does nothing.
    const QPointer<CodeDialog> code = new CodeDialog(mainwindow::widget());
    code->setWindowModality(Qt::WindowModal);
    code->setResizable(false);
    code->content()->setQRCode(QString::fromStdString(payload));
    MoveToCenterOf(code, mainwindow::widget());
    connect(QvCore::Instance(), &QvCore::signalLogout, code, &QDialog::reject); // it holds a password
    // Comes after the payload has been built, since closing may take the fields away.
    emit signalClose();

    // Closing this dialog may bring another window to the front.
    code->raise();
    // With the code's window as the receiver, the connection ends if that window is deleted first.
    connect(m_raiseTimer, &QTimer::timeout, code, &QWidget::raise);
    // Started before exec, whose event loop lets the timer fire while the code is open.
    m_raiseTimer->start();
    // Blocks until the code is closed. Nothing after it may use a member of this form, which may
    // have been deleted with its own window by then.
    code->exec();
    delete code;
}
