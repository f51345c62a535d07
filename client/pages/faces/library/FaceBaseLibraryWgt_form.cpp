#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/FacePageTools.h"
#include "pages/faces/library/FaceBaseLibraryWgt.h"
#include "pages/faces/library/FaceListWgt.h"
#include "widgets/FormParts.h"
#include "widgets/controls/FoldingRow.h"
#include "widgets/controls/JxPageNavigator.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedWidget>

namespace {

constexpr auto styles = R"(
#bgFrame { background: white; border-bottom-left-radius: 10px; border-bottom-right-radius: 10px; }
#pLbl_tip { color: #a9a9a9; font-size: 18px; font-weight: 500; }
#pEdit_search { font-size: 12px; })";

} // namespace

void FaceBaseLibraryWgt::initView()
{
    m_cards = form::named<FaceListWgt>("pWgt_faceList");
    m_emptyTip = faces::plainLabel("pLbl_tip", {}, Qt::AlignCenter);
    m_emptyTip->setWordWrap(true);
    m_pages = form::named<QStackedWidget>("stackedWidget");
    m_pages->addWidget(m_cards);
    m_pages->addWidget(m_emptyTip);

    m_navigator = form::named<JxPageNavigator>("pWgt_page");
    m_navigator->setFixedHeight(50);
    m_navigator->setMaxPage(1, 1);

    QFrame *background = form::panel(this, "bgFrame");
    background->setStyleSheet(QString(faces::buttonStyles) + styles);
    auto *column = form::column(background, 20, {30, 20, 12, 27});
    column->addWidget(createToolbar());
    column->addWidget(m_pages);
    column->addWidget(m_navigator);
}

QWidget *FaceBaseLibraryWgt::createToolbar()
{
    m_typeBox = faces::comboBox("pComboBox_types", {tr("点击选择组织")});
    m_typeBox->setFixedWidth(150);
    m_deleteType = faces::button("pBtn_DeleteType", tr("删除当前底库"), "outlined");
    m_qrCode = faces::button("pBtn_QRcode", tr("二维码导入人脸底库"), "outlined");

    m_keyword = form::named<QLineEdit>("pEdit_search");
    m_keyword->setFixedSize(172, 32);
    m_keyword->setPlaceholderText(tr("请输入关键词"));
    m_search = faces::button("pBtn_search", tr("搜索"), "filled");
    m_search->setFixedWidth(72);
    auto *search = form::named<QWidget>("searchWgt");
    search->setFixedWidth(254);
    auto *searchRow = form::row(search, 10);
    searchRow->addWidget(m_keyword);
    searchRow->addWidget(m_search);

    m_addFace = faces::button("pBtn_addFace", tr("新增人脸照片"), "filled");
    m_addFace->setIcon(QIcon(":/AddFace/Assets/Image/AddFace/icon_add.png"));
    m_deleteFace = faces::button("pBtn_deleteFace", tr("删除人脸照片"), "outlined");
    m_deleteFace->setIcon(QIcon(":/AddFace/Assets/Image/AddFace/icon_ljx.png"));

    auto *types = form::named<QWidget>("leftWidget");
    auto *typeRow = form::row(types, 6);
    for (QWidget *tool : QWidgetList{m_typeBox, m_deleteType, m_qrCode})
        typeRow->addWidget(tool);
    auto *tools = form::named<QWidget>("rightWidget");
    auto *toolRow = form::row(tools, 6);
    for (QWidget *tool : QWidgetList{search, m_addFace, m_deleteFace})
        toolRow->addWidget(tool);

    auto *toolbar = form::named<FoldingRow>("topWgt", types, tools, 6);
    toolbar->setContentsMargins(0, 0, 18, 0);
    return toolbar;
}

void FaceBaseLibraryWgt::initConnections()
{
    using Self = FaceBaseLibraryWgt;
    connect(m_typeBox, qOverload<int>(&QComboBox::currentIndexChanged), this, &Self::OnComboBoxChanged);
    connect(m_deleteType, &QPushButton::clicked, this, &Self::on_pBtn_DeleteType_clicked);
    connect(m_qrCode, &QPushButton::clicked, this, &Self::generate_qrcode);
    connect(m_keyword, &QLineEdit::returnPressed, this, &Self::slot_searchLibraries);
    connect(m_search, &QPushButton::clicked, this, &Self::slot_searchLibraries);
    connect(m_addFace, &QPushButton::clicked, this, &Self::on_pBtn_addFace_clicked);
    connect(m_deleteFace, &QPushButton::clicked, this, &Self::on_pBtn_deleteFace_clicked);
    connect(m_navigator, &JxPageNavigator::signalpageNavigatorChanged, this, &Self::slot_pageNavigatorChanged);
    connect(this, &Self::signalshowToast, this, &Self::slot_showToast);

    using Hub = FaceManagerCenter;
    qRegisterMetaType<QVector<JxSuspectType *>>("QVector<JxSuspectType*>");
    qRegisterMetaType<QVector<JxSuspectModel *>>("QVector<JxSuspectModel*>");
    const Hub *const hub = Hub::Instance();
    connect(hub, &Hub::signalGetSuspectTypes, this, &Self::slotGetSuspectTypes);
    connect(hub, &Hub::signalGetSuspectList, this, &Self::slotGetSuspectList);
    connect(hub, &Hub::signalreloadSuspectTypes, this, &Self::fillTypeCombo);
    connect(hub, &Hub::signalfacePicturesDidUploaded, this, &Self::slot_facePicturesDidUploaded);
    connect(hub, &Hub::signalShowPersonNameModifyWgt, this, &Self::slotShowPersonNameModifyWgt);
    connect(hub, &Hub::signalModifyPersonNameResp, this, &Self::slotModifyPersonNameResp);
}
