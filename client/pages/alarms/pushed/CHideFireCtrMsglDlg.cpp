/*
 * Builds the small bar that stands in for the collapsed dialog and shows the name of its current
 * sensor. slotPickup() brings it up, the expand button hides it and passes control back through
 * signalExpand, and QvCore's close and logout signals close it.
 */
#include "pages/alarms/pushed/CHideFireCtrMsglDlg.h"

#include "core/QvCore.h"
#include "pages/alarms/pushed/RollLineEdit.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/frames/Translucency.h"

#include <QPushButton>

namespace {

constexpr auto styles = R"(
QFrame#frame { border: 2px solid #26A5FF; background: #26A5FF; border-radius: 6px; }
QPushButton#m_pBtnExpand { border: 1px solid transparent; border-radius: 6px; font-size: 14px; font-weight: 800; color: white; }
QPushButton#m_pBtnExpand:pressed { border-color: gray; }
QLineEdit { background: white; border: 2px solid white; border-radius: 6px; font-size: 16px; color: #3d5266; }
QPushButton#m_pBtnClose { border: none; image: url(:/Orvane/Assets/Image/icon_close_white.png); })";

} // namespace

CHideFireCtrMsglDlg::CHideFireCtrMsglDlg(QWidget *parent)
    : CBaseDialog(parent, Qt::Dialog | Qt::FramelessWindowHint)
    , m_deviceName(form::named<RollLineEdit>("hide_DeviceName"))
{
    setObjectName("CHideFireCtrMsglDlg");
    setWindowTitle(tr("FireCtrMsglDlg"));
    makeTranslucent(this);
    setStyleSheet(styles);
    setMaximumHeight(101);
    resize(436, 40);
    m_limitToParent = true;

    auto *expand = form::named<QPushButton>("m_pBtnExpand", QIcon(":/Orvane/Assets/Image/btn_down.png"), tr("展开"));
    m_deviceName->setMinimumWidth(300);
    m_deviceName->setAttribute(Qt::WA_TransparentForMouseEvents); // the bar is dragged by it
    auto *closeButton = form::named<CloseButton>("m_pBtnClose");
    closeButton->setFixedSize(16, 16);

    auto *row = form::row(form::panel(this, "frame"), 8, {10, 4, 14, 4});
    row->addWidget(expand);
    row->addWidget(m_deviceName, 1);
    row->addWidget(closeButton);

    QvCore *core = QvCore::Instance();
    // The bar goes before the signal, so that it is not seen together with the dialog that opens
    // in response.
    connect(expand, &QPushButton::clicked, this, [this] {
        hide();
        emit signalExpand();
    });
    // This reaches the large dialog as well: it is merely hidden while the bar stands in for it,
    // and its close handler takes the highlight off the sensor.
    connect(closeButton, &QPushButton::clicked, core, &QvCore::signalAlarmWgtClose);
    connect(core, &QvCore::signalLogout, this, &QWidget::close);
    connect(core, &QvCore::signalAlarmWgtClose, this, &QWidget::close);
}

void CHideFireCtrMsglDlg::slotPickup(QString deviceName)
{
    // The text is set before the bar appears, so no former name flashes up.
    slotChangeDeviceName(deviceName);
    show();
}

void CHideFireCtrMsglDlg::slotChangeDeviceName(QString deviceName)
{
    m_deviceName->setText(deviceName);
}
