#include "widgets/frames/WgtModalBase.h"

#include "widgets/frames/Translucency.h"

#include <QFrame>
#include <QGridLayout>
#include <QPainter>

DimmedWindow::DimmedWindow(QWidget *parent) : QWidget(parent), m_background(new QFrame(this))
{
    setWindowFlags(windowFlags() | Qt::FramelessWindowHint | Qt::Dialog);
    makeTranslucent(this);
    setObjectName("WgtModalBase");
    resize(599, 468);
    m_background->setObjectName("fm_Background");

    auto *layout = new QGridLayout(this);
    layout->setObjectName("gridLayout");
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_background, 0, 0);
}

void DimmedWindow::centreContent(QWidget *content)
{
    content->setObjectName("m_pWgtChild");

    auto *layout = new QGridLayout(m_background);
    layout->setObjectName("gridLayout_2");
    layout->setSpacing(0);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addItem(new QSpacerItem(20, 0, QSizePolicy::Minimum, QSizePolicy::Expanding), 2, 2);
    layout->addItem(new QSpacerItem(0, 20, QSizePolicy::Expanding, QSizePolicy::Minimum), 1, 4);
    layout->addItem(new QSpacerItem(0, 20, QSizePolicy::Expanding, QSizePolicy::Minimum), 1, 1);
    layout->addItem(new QSpacerItem(20, 0, QSizePolicy::Minimum, QSizePolicy::Expanding), 0, 2);
    layout->addWidget(content, 1, 2, 1, 2);
}

void DimmedWindow::paintEvent(QPaintEvent *)
{
    if (parent())
        QPainter(this).fillRect(rect(), QColor(60, 60, 60, 100));
}
