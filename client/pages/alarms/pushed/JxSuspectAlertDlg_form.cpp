#include "pages/alarms/pushed/AlarmCorner.h"
#include "pages/alarms/pushed/BlockedVeil.h"
#include "pages/alarms/pushed/CloseAllButton.h"
#include "pages/alarms/pushed/JxSuspectAlertDlg.h"
#include "pages/alarms/pushed/StrayKeys.h"
#include "pages/faces/FacePageTools.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"

#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>

namespace {

constexpr QSize arrowSize{70, 150};

constexpr auto styles = R"(
#JxSuspectAlertDlg { background: white; border: 1px solid #e5e5e5; font-family: "Microsoft JhengHei UI"; }
QLabel { font-family: "Microsoft YaHei"; }
#titleView { border: none; border-bottom: 2px solid #e5e5e5; }
#titleLbl { font-size: 18px; color: #333333; }
#pageLbl { font-size: 12px; color: #333333; }
#similarLbl { font-size: 22pt; font-weight: bold; }
#m_pLabelAlarmText { font-size: 14px; color: rgb(88, 88, 88); }
#m_labelAbnormalImg, #tipImg { border-image: url(:/LibMessage/Assets/Image/LibMessage/icon_attention.png); }
#pBtn_Close { border-image: url(:/Orvane/Assets/Image/ico_close.png); }
#pBtn_Close:hover, #pBtn_Close:pressed { border-image: url(:/Orvane/Assets/Image/ico_close_hover.png); }
#pBtn_Left, #pBtn_Right { border: none; }
#pBtn_Playback { background: #26A5FF; border: none; border-radius: 4px; font-size: 14px; color: white; }
#pBtn_Playback:hover { background: #52B8FF; }
#pBtn_CloseAll {
    background: white; border: 1px solid #d0d9e4; border-radius: 4px; padding: 0 12px; font-size: 14px; color: #36414c;
}
#pBtn_CloseAll:hover { border-color: #26A5FF; color: #26A5FF; })";

QLabel *centredLabel(const char *name, const QString &text = {})
{
    QLabel *label = faces::plainLabel(name, text, Qt::AlignCenter);
    label->setWordWrap(true);
    return label;
}

// The labels one above the other, in the middle of the available space.
QWidget *stacked(std::initializer_list<QLabel *> labels)
{
    auto *widget = new QWidget;
    auto *column = form::column(widget, 6);
    column->addStretch();
    for (QLabel *label : labels)
        column->addWidget(label, 0, label->wordWrap() ? Qt::Alignment() : Qt::AlignHCenter);
    column->addStretch();
    return widget;
}

QWidget *page(const char *name, const QWidgetList &columns)
{
    auto *widget = form::named<QWidget>(name);
    auto *row = form::row(widget, 12);
    for (QWidget *column : columns)
        row->addWidget(column, 1);
    return widget;
}

QPushButton *arrowButton(const char *name, const QString &image)
{
    const QString path = ":/LibMessage/Assets/Image/LibMessage/" + image;
    QIcon icon(path + ".png");
    icon.addFile(path + "_dis.png", {}, QIcon::Disabled);

    auto *button = form::named<QPushButton>(name);
    button->setIcon(icon);
    button->setFixedSize(arrowSize);
    button->setIconSize(arrowSize);
    button->setCursor(Qt::PointingHandCursor);
    return button;
}

} // namespace

void JxSuspectAlertDlg::createForm()
{
    setObjectName("JxSuspectAlertDlg");
    setWindowTitle(tr("告警弹窗"));
    setStyleSheet(styles);
    setFixedSize(alarmCorner::aiAlarmSize);
    createPages();

    ui.timeCaption = faces::plainLabel("label_8");
    ui.timeLbl = faces::plainLabel("timeLbl");
    ui.addressCaption = faces::plainLabel("label_9", {}, Qt::AlignTop);
    ui.addressLbl = faces::plainLabel("addressLbl", {}, Qt::AlignTop);
    ui.addressLbl->setWordWrap(true);
    auto *facts = new QFormLayout;
    facts->setContentsMargins(20, 0, 0, 0);
    facts->setSpacing(10);
    facts->addRow(ui.timeCaption, ui.timeLbl);
    facts->addRow(ui.addressCaption, ui.addressLbl);
    auto *centre = form::column(nullptr, 6);
    centre->addWidget(ui.pages, 1);
    centre->addLayout(facts);

    ui.left = arrowButton("pBtn_Left", "leftArrow");
    ui.right = arrowButton("pBtn_Right", "rightArrow");
    ui.left->setDefault(true);
    auto *middle = form::row(nullptr, 6, {9, 0, 9, 10});
    middle->addWidget(ui.left);
    middle->addLayout(centre, 1);
    middle->addWidget(ui.right);

    auto *playback = form::named<QPushButton>("pBtn_Playback", tr("查看设备回放"));
    playback->setMinimumSize(195, 36);
    ui.closeAll = new CloseAllButton(this);
    ui.closeAll->setFixedHeight(36);
    QLayout *buttons = ui.closeAll->rowBeside(playback);
    buttons->setContentsMargins(20, 0, 20, 0);
    ui.pageLbl = faces::plainLabel("pageLbl", {}, Qt::AlignRight | Qt::AlignVCenter);
    ui.pageLbl->setFixedHeight(15);
    ui.pageLbl->setIndent(20);

    auto *column = form::column(this, 4, {1, 1, 1, 10});
    column->addWidget(createTitleBar());
    column->addLayout(middle, 1);
    column->addLayout(buttons);
    column->addWidget(ui.pageLbl);
    new BlockedVeil(this);

    connect(ui.left, &QPushButton::clicked, this, &JxSuspectAlertDlg::m_didClickedLeftBtn);
    connect(ui.right, &QPushButton::clicked, this, &JxSuspectAlertDlg::m_didClickedRightBtn);
    connect(playback, &QPushButton::clicked, this, &JxSuspectAlertDlg::m_didClickedPlaybackBtn);
    connect(ui.closeAll, &CloseAllButton::signalCloseAll, this, &JxSuspectAlertDlg::closeAll);
    keepStrayKeysFromButtons(this); // a click makes the pop-up the active window
}

QWidget *JxSuspectAlertDlg::createTitleBar()
{
    ui.titleLbl = faces::plainLabel("titleLbl", {}, Qt::AlignCenter);
    auto *close = form::named<CloseButton>("pBtn_Close");
    close->setFixedSize(30, 30);
    connect(close, &QPushButton::clicked, this, &JxSuspectAlertDlg::slotCloseBtn);

    auto *bar = form::named<QFrame>("titleView");
    bar->setFixedHeight(50);
    auto *row = form::row(bar, 0, {10 + close->width(), 0, 10, 0});
    row->addWidget(ui.titleLbl);
    row->addWidget(close);
    return bar;
}

// In the order of Page.
void JxSuspectAlertDlg::createPages()
{
    ui.pages = form::named<QStackedWidget>("stackedWidget");

    ui.leftImg = faces::imageLabel("leftImg", 90, 120);
    ui.rightImg = faces::imageLabel("rightImg", 90, 120);
    ui.similarTypeLbl = centredLabel("similarTypeLbl");
    ui.similarLbl = centredLabel("similarLbl");
    ui.pages->addWidget(
        page("page", {stacked({centredLabel("leftTitle", tr("face capture")), ui.leftImg}),
                      stacked({faces::imageLabel("tipImg", 45, 45), ui.similarTypeLbl,
                               centredLabel("label_4", tr("相似度")), ui.similarLbl}),
                      stacked({centredLabel("rightTitle", tr("bottom library photos")), ui.rightImg})}));

    ui.sceneImg = faces::imageLabel("m_pLblElevatorImg", 240, 180);
    ui.pages->addWidget(page("page_2", {stacked({ui.sceneImg})}));

    QLabel *warning =
        faces::plainLabel("m_pLabelAlarmText", tr("您管理区域的摄像机，在看护时段内，未检测到人，请注意！"));
    warning->setWordWrap(true);
    QWidget *familyCare = page("page_3", {faces::imageLabel("m_labelAbnormalImg", 45, 45), warning});
    familyCare->setContentsMargins(20, 0, 20, 0);
    ui.pages->addWidget(familyCare);

    ui.strangerImg = faces::imageLabel("m_pLblStrangerImg", 240, 180);
    ui.pages->addWidget(page("page_4", {stacked({ui.strangerImg})}));

    ui.leftHealthName = centredLabel("leftHealthName");
    ui.leftHealthImg = faces::imageLabel("leftHealthImg", 90, 120);
    ui.rightHealthImg = faces::imageLabel("rightHealthImg", 120, 120);
    ui.pages->addWidget(
        page("page_5", {stacked({ui.leftHealthName, ui.leftHealthImg}),
                        stacked({centredLabel("rightHealthCodeName", tr("健康码状态异常")), ui.rightHealthImg})}));
    ui.pages->setCurrentIndex(HealthCodePage);
}
