#include "pages/faces/library/FaceItem.h"

#include "core/QvDataCore.h"
#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/FacePageTools.h"
#include "widgets/FormParts.h"
#include "widgets/controls/JxImageView.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>

namespace {

constexpr QSize photoSize{202, 236};
constexpr int checkBoxWidth = 30;
constexpr int lastNationalTypeId = 100;

constexpr auto styles = R"(
#pLbl_name, #pLbl_IdNumber { border: none; font-size: 11px; }
#hoverPanel { background: #f5f6f8; }
#pBtn_modify { border: none; }
#pBtn_modify:hover { background: rgb(200, 200, 200); })";

QString maskedIdNumber(const QString &number)
{
    return number.size() < 3 ? number : number.left(3) + "******" + number.right(3);
}

bool maySelect(const JxSuspectModel &person)
{
    const FaceManagerCenter *const hub = FaceManagerCenter::Instance();
    if (!hub->m_pCurrentType)
        return false;
    if (hub->m_pCurrentType->typeId <= lastNationalTypeId && hub->isChinaRegion())
        return true;
    return person.orgId == QvDataCore::Instance()->GetManagerOrgId();
}

} // namespace

FaceItem::FaceItem(QWidget *parent)
    : QWidget(parent)
    , m_photo(form::named<JxImageView>("pWgt_img"))
    , m_hoverPanel(form::named<QFrame>("hoverPanel"))
    , m_checkBox(form::named<QCheckBox>("checkBox"))
    , m_name(faces::plainLabel("pLbl_name"))
    , m_idNumber(faces::plainLabel("pLbl_IdNumber"))
{
    setObjectName("FaceItem");
    setStyleSheet(styles);
    setAutoFillBackground(true);
    setFixedSize(cardSize);

    auto *modify = form::named<QPushButton>("pBtn_modify", tr("信息修改"));
    modify->setFixedHeight(26);
    form::column(m_hoverPanel, 0, {2, 2, 2, 2})->addWidget(modify);
    m_photo->setFixedSize(photoSize);
    form::column(m_photo)->addWidget(m_hoverPanel, 0, Qt::AlignBottom);
    m_hoverPanel->hide();

    m_checkBox->setFixedWidth(checkBoxWidth);
    m_name->setFixedSize(photoSize.width() - checkBoxWidth, 20);
    m_idNumber->setFixedHeight(20);
    auto *caption = new QGridLayout;
    caption->setSpacing(0);
    caption->addWidget(m_checkBox, 0, 0);
    caption->addWidget(m_name, 0, 1, Qt::AlignLeft);
    caption->addWidget(m_idNumber, 1, 1);

    auto *column = form::column(this, 6, {0, 0, 18, 30});
    column->addWidget(m_photo);
    column->addLayout(caption);
    column->addStretch();

    connect(modify, &QPushButton::clicked, this, &FaceItem::on_pBtn_modify_clicked);
    connect(m_checkBox, &QCheckBox::stateChanged, this, &FaceItem::on_checkBox_stateChanged);
    connect(FaceManagerCenter::Instance(), &FaceManagerCenter::signalwillEditPersonName, this,
            &FaceItem::slot_willModifyPersonName);
}

void FaceItem::setModel(JxSuspectModel *model)
{
    if (!model)
        return;
    m_model = model;
    m_hoverPanel->hide();
    showPhoto();
    faces::setElidedText(m_name, model->name, Qt::ElideMiddle, m_name->width() - 10);
    m_idNumber->setText(maskedIdNumber(model->idNumber));
    m_checkBox->setVisible(FaceManagerCenter::Instance()->isOwnOrg());
    m_checkBox->setEnabled(maySelect(*model));
}

void FaceItem::showPhoto()
{
    if (m_model->picture.isNull())
        m_photo->configImage(QPixmap(":/Orvane/Assets/Image/LibMessage/defaultSuspect.png"), JxContentModeCenter);
    else
        m_photo->configImage(m_model->picture, JxContentModeScaleAspectFill);
}

void FaceItem::setChecked(bool isChecked)
{
    m_checkBox->setChecked(isChecked);
}

bool FaceItem::isChecked() const
{
    return m_checkBox->isChecked();
}

void FaceItem::enterEvent(QEvent *event)
{
    m_hoverPanel->setVisible(FaceManagerCenter::Instance()->isOwnOrg());
    QWidget::enterEvent(event);
}

void FaceItem::leaveEvent(QEvent *event)
{
    m_hoverPanel->hide();
    QWidget::leaveEvent(event);
}

void FaceItem::on_pBtn_modify_clicked()
{
    emit FaceManagerCenter::Instance()->signalShowPersonNameModifyWgt(m_model);
}

void FaceItem::on_checkBox_stateChanged(int)
{
    emit FaceManagerCenter::Instance()->signalwillEditPersonName({});
}

void FaceItem::slot_willModifyPersonName(QString personId)
{
    if (!m_model || m_model->personId != personId)
        m_hoverPanel->hide();
}
