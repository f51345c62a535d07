/*
 * Lets the user pick one of three camera orders from an exclusive group of buttons. The role
 * doubles as the button id, so a click arrives in choose as the role itself, and showEvent finds
 * the button to check by the role in force. Choosing only emits signals; the order is stored
 * elsewhere.
 */
#include "PopupDeviceSortFeature.h"

#include "core/QvDataCore.h"
#include "widgets/FormParts.h"

#include <QButtonGroup>
#include <QPushButton>

namespace {

const char styleSheetText[] = R"(
PopupDeviceSortFeature { background: #FFFFFF; border: 1px solid #D0D3D6; border-radius: 5px; }
QPushButton { background: #FFFFFF; border: none; color: #3D5266; font-size: 14px; text-align: left; padding: 0 10px 0 20px; }
QPushButton:hover { background-color: #ecf4f8; }
QPushButton:checked {
    color: #26A5FF;
    background-image: url(:/Orvane/Assets/Image/icon_dg.png); background-repeat: no-repeat; background-position: left;
}
)";

} // namespace

PopupDeviceSortFeature::PopupDeviceSortFeature(QWidget *parent) : QFrame(parent), m_orders(new QButtonGroup(this))
{
    setObjectName("PopupDeviceSortFeature");
    setStyleSheet(styleSheetText);
    form::column(this, 0, {2, 2, 2, 2});
    addOrder(DEV_SORT_DEFAULT, "pBtn_DefaultSort", tr("默认排序"));
    addOrder(DEV_SORT_ONLINE, "pBtn_OnlineDeviceSort", tr("在线设备优先"));
    addOrder(DEV_SORT_LABEL, "pBtn_LabelDeviceSort", tr("设备标签优先"));
    m_orders->button(DEV_SORT_DEFAULT)->setChecked(true);
    connect(m_orders, &QButtonGroup::idClicked, this, &PopupDeviceSortFeature::choose);
    adjustSize();
}

void PopupDeviceSortFeature::addOrder(DEV_SORT_ROLE_E role, const char *name, const QString &text)
{
    auto *button = form::named<QPushButton>(name, text, this);
    button->setCheckable(true);
    button->setFocusPolicy(Qt::NoFocus);
    button->setFixedHeight(30);
    // 120 is the least width: a text that needs 150 gets 150.
    button->setMinimumWidth(std::max(120, button->sizeHint().width()));
    m_orders->addButton(button, role);
    layout()->addWidget(button);
}

void PopupDeviceSortFeature::choose(int role)
{
    // This order isn't applied yet, so signalDeviceSort isn't sent and the frame isn't closed
    // here.
    if (role == DEV_SORT_LABEL) {
        emit signalStoreDevLabel(QvDataCore::Instance()->GetManagerOrgId(), {});
        return;
    }
    emit signalDeviceSort(DEV_SORT_ROLE_E(role));
    if (parentWidget())
        parentWidget()->close();
}

void PopupDeviceSortFeature::showEvent(QShowEvent *event)
{
    // A click on the label order moves the check mark even if no label is chosen afterwards, so
    // each opening restores the mark from the current role. A role without a button changes
    // nothing.
    if (QAbstractButton *current = m_orders->button(QvDataCore::Instance()->GetDevSortRole()))
        current->setChecked(true);
    QFrame::showEvent(event);
}
