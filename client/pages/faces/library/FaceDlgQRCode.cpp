#include "pages/faces/library/FaceDlgQRCode.h"

#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/FacePageTools.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/SavedFile.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/notices/QvDlgQRCode.h"
#include "widgets/pickers/FilePickers.h"

#include <Brannock/QvLocalConfig.h>
#include <Deployment/Deployment.h>

#include <QFileInfo>
#include <QLabel>
#include <QPushButton>

namespace {

constexpr auto styles = R"(
#frame { background: white; border-radius: 4px; }
#m_tipLabel { color: black; font: bold 12pt "微软雅黑"; }
#m_tipLabel:disabled { color: rgb(120, 120, 120); }
#pBtn_Close { border-image: url(:/Orvane/Assets/Image/ico_close.png); }
#pBtn_Close:hover, #pBtn_Close:pressed { border-image: url(:/Orvane/Assets/Image/ico_close_hover.png); }
#pBtn_Confirm { background: #26A5FF; border-radius: 18px; font: 14px "微软雅黑"; color: white; }
#pBtn_Confirm:hover { background: #52B8FF; })";

QString faceSamplePage()
{
    return QString::fromStdString(deployment::text(
        localConfigInstance()->IsOnlinePlatForm() ? "webPages.faceSample.production" : "webPages.faceSample.staging"));
}

} // namespace

FaceDlgQRCode::FaceDlgQRCode(QWidget *parent)
    : QWidget(parent, Qt::FramelessWindowHint)
    , m_title(faces::plainLabel("m_tipLabel", {}, Qt::AlignCenter))
    , m_code(faces::imageLabel("lab_QRcode", 250, 250))
    , m_close(form::named<CloseButton>("pBtn_Close"))
    , m_save(form::named<QPushButton>("pBtn_Confirm", tr("保存")))
{
    setStyleSheet(styles);
    setFixedSize(455, 467);
    m_title->setWordWrap(true);
    m_close->setFixedSize(26, 26);
    m_save->setFixedSize(122, 36);
    for (QPushButton *button : {m_close, m_save}) {
        QSizePolicy policy = button->sizePolicy();
        policy.setRetainSizeWhenHidden(true);
        button->setSizePolicy(policy);
    }

    auto *titleRow = form::row(nullptr, 0, {36, 10, 10, 0});
    titleRow->addWidget(m_title, 1);
    titleRow->addWidget(m_close);
    auto *column = form::column(form::panel(this, "frame", 9), 0, {9, 9, 9, 30});
    column->addLayout(titleRow);
    column->addStretch();
    column->addWidget(m_code, 0, Qt::AlignHCenter);
    column->addStretch();
    column->addWidget(m_save, 0, Qt::AlignHCenter);

    connect(m_close, &QPushButton::clicked, this, &FaceDlgQRCode::signalClose);
    connect(m_save, &QPushButton::clicked, this, &FaceDlgQRCode::slotOnSave);
}

void FaceDlgQRCode::generateQRCode(QString orgId, int typeId, QString typeName, QString baseType)
{
    const QString query = QString("?orgId=%1&typeId=%2&baseType=%3").arg(orgId, QString::number(typeId), baseType);
    m_code->setPixmap(QvDlgQRCode::createQRPixmap(faceSamplePage() + query));
    m_title->setText(FaceManagerCenter::Instance()->getOrgName() + "  " + typeName);
}

void FaceDlgQRCode::slotOnSave()
{
    const RequestGuard guard(this);
    const QString path = pickSavePath(this, tr("Open Image"), "/home", tr("Image Files (*.png *.jpg *.bmp)"), "png");
    if (path.isEmpty() || !guard.isWanted() || m_code->pixmap(Qt::ReturnByValue).isNull())
        return;

    m_close->hide();
    m_save->hide();
    QPixmap image(size());
    image.fill(Qt::white);
    render(&image);
    m_close->show();
    m_save->show();
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly) || !image.save(&file, QFileInfo(path).suffix().toLatin1()) ||
        !commitWhole(file))
        ShowToast(ToastError, tr("The image could not be saved"), this);
}
