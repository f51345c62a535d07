#include "WgtPlayBackNoService.h"

#include "pages/recordings/clips/ClipForm.h"
#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QStyleOption>

WgtPlayBackNoService::WgtPlayBackNoService(QWidget *parent)
    : QDialog(parent)
    , m_typeIcon(form::named<QLabel>("labTypeIcon"))
    , m_deviceName(form::named<QLabel>("labDeviceName"))
{
    setObjectName("WgtPlayBackNoService");
    setWindowFlags(Qt::FramelessWindowHint);
    makeTranslucent(this);
    setFixedSize(642, 446);
    setStyleSheet("#WgtPlayBackNoService { background: #3E3E3E; border-radius: 6px; }"
                  "#labTip { color: #D6AA73; font-size: 16px; }"
                  "#labDeviceName { color: rgb(204, 204, 204); font-size: 14px; }"
                  "#labCloudIcon { image: url(:/Orvane/Assets/Image/alarm_cloud.png); }"
                  "#pBtnClose { background: transparent; border: none; padding: 0;"
                  "             image: url(:/Orvane/Assets/Image/ico_close.png); }"
                  "#pBtnClose:hover { image: url(:/Orvane/Assets/Image/ico_close_hover.png); }");

    auto *closeButton = form::named<QPushButton>("pBtnClose");
    closeButton->setFixedSize(24, 24);
    m_typeIcon->setFixedSize(24, 24);
    m_deviceName->setTextFormat(Qt::PlainText);
    auto *title = form::row(nullptr, 6, {11, 16, 11, 16});
    title->addWidget(m_typeIcon);
    title->addWidget(m_deviceName, 1);
    title->addWidget(closeButton);

    auto *cloud = form::named<QLabel>("labCloudIcon");
    cloud->setFixedSize(94, 94);
    auto *rows = form::column(this);
    rows->addLayout(title);
    rows->addSpacing(90);
    rows->addWidget(cloud, 0, Qt::AlignHCenter);
    rows->addWidget(form::named<QLabel>("labTip", tr("购买云套餐，即可查看实时报警小视频")), 1, Qt::AlignCenter);
    rows->addSpacing(144);
    QMetaObject::connectSlotsByName(this);
}

void WgtPlayBackNoService::setDeviceName(const QString &name)
{
    m_deviceName->setText(name);
}

void WgtPlayBackNoService::setAlarmType(int alarmType)
{
    m_typeIcon->setStyleSheet(ClipForm::alarmIconStyle(alarmType));
}

void WgtPlayBackNoService::paintEvent(QPaintEvent *)
{
    QStyleOption option;
    option.initFrom(this);
    QPainter painter(this);
    style()->drawPrimitive(QStyle::PE_Widget, &option, &painter, this);
}
