/*
 * Forwards the clicks of the frame's three buttons as signals and puts the widget handed to
 * setCenterWgt() into the middle layout. It neither hides nor closes itself.
 */
#include <Fennick/WgtPopupTopBottom.h>

#include "ui_WgtPopupTopBottom.h"

namespace Fennick {

WgtPopupTopBottom::WgtPopupTopBottom(QWidget *parent) : QWidget(parent), m_ui(std::make_unique<Ui::WgtPopupTopBottom>())
{
    m_ui->setupUi(this);
    // Escape acts as a click on the close button and so arrives as signalClose().
    m_ui->pBtn_Close->setShortcut(Qt::Key_Escape);
    connect(m_ui->pBtn_Close, &QPushButton::clicked, this, &WgtPopupTopBottom::signalClose);
    connect(m_ui->pBtn_add_Cancel, &QPushButton::clicked, this, &WgtPopupTopBottom::signalCancel);
    connect(m_ui->pBtn_add_Confirm, &QPushButton::clicked, this, &WgtPopupTopBottom::signalConfirm);
}

WgtPopupTopBottom::~WgtPopupTopBottom() = default;

QWidget *WgtPopupTopBottom::getCenterParentWgt()
{
    return m_ui->wgt_Center;
}

QWidget *WgtPopupTopBottom::getCenterWgt()
{
    // Null before setCenterWgt(), and again once the widget has been deleted, since a QPointer
    // clears itself.
    return m_centerWidget;
}

void WgtPopupTopBottom::setCenterWgt(QWidget *widget)
{
    m_centerWidget = widget;
    m_ui->verticalLayout_2->addWidget(widget);
    // The expanding spacer claims spare height below the widget.
    m_ui->verticalLayout_2->addItem(new QSpacerItem(20, 40, QSizePolicy::Minimum, QSizePolicy::Expanding));
}

void WgtPopupTopBottom::setWgtSize(QSize size)
{
    resize(size);
}

void WgtPopupTopBottom::setWgtTitleText(const QString &text)
{
    m_ui->lab_Title->setText(text);
}

} // namespace Fennick
