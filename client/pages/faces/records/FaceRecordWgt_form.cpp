/*
 * Builds the widgets of the record page and connects them to the slots of FaceRecordWgt. The
 * constructor calls createForm() once, before anything else touches the widget members, which have
 * no value until then. The toolbar is on top, a stack with the table and the empty tip lies below
 * it, and the navigator is at the bottom. Several orders chosen here are relied on elsewhere by
 * index: the pages of the stack, the columns and the entries of the filter boxes.
 */
#include "pages/faces/FacePageTools.h"
#include "pages/faces/ListPictures.h"
#include "pages/faces/records/FaceRecordDelegate.h"
#include "pages/faces/records/FaceRecordHeaderView.h"
#include "pages/faces/records/FaceRecordWgt.h"
#include "pages/faces/records/FaceTableModel.h"
#include "video/toolbar/notices/WgtDownloadAlreadySave.h"
#include "widgets/FormParts.h"
#include "widgets/controls/FoldingRow.h"
#include "widgets/controls/JxPageNavigator.h"
#include "widgets/pickers/QCalendarDateTimeEdit.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>
#include <QTableView>

namespace {

// The selectors match object names given in this file; a renamed widget would lose its style
// without any error.
constexpr auto styles = R"(
#bgFrame { background: white; }
#pFrame_line { background: #ADB9C7; }
#pWgt_table { border: none; }
#pEdit_search, QComboBox { font-size: 12px; }
#pLbl_tip { color: #a9a9a9; font: bold 18px "Arial"; })";

} // namespace

void FaceRecordWgt::createForm()
{
    m_emptyTip = faces::plainLabel("pLbl_tip", tr("no data temporarily"), Qt::AlignCenter);
    m_emptyTip->setWordWrap(true); // a message of the service may be long
    m_pages = form::named<QStackedWidget>("stackedWidget");
    // showEmptyTip() expects the table at index 0 and the tip at index 1.
    m_pages->addWidget(createTable());
    m_pages->addWidget(m_emptyTip);

    m_navigator = form::named<JxPageNavigator>("pWgt_page");
    m_navigator->setFixedHeight(50);
    connect(m_navigator, &JxPageNavigator::signalpageNavigatorChanged, this, &FaceRecordWgt::slot_pageNavigatorChanged);

    QFrame *background = form::panel(this, "bgFrame");
    // Set on the background, so the rules reach the widgets inside it.
    background->setStyleSheet(QString(faces::buttonStyles) + styles);
    auto *column = form::column(background, 20, {30, 20, 12, 17});
    column->addWidget(createToolbar());
    column->addWidget(m_pages);
    column->addWidget(m_navigator);
    // Left out of the column, because showSavedNotice() places it over the navigator.
    m_savedNotice = new WgtDownloadAlreadySave(this, tr("Saved successfully"));
}

QWidget *FaceRecordWgt::createTable()
{
    // The headings must stay in the order of the column constants of FaceTableModel, by which the
    // delegate chooses what to paint. Time has to come first, as the header draws its check box in
    // section 0.
    m_model = new FaceTableModel({tr("Time"), tr("Device"), tr("SnapPic"), tr("OriPic"), tr("name"), tr("BaseType"),
                                  tr("TypeName"), tr("Similarity"), tr("Operation")},
                                 this);
    m_header = new FaceRecordHeaderView(this);
    auto *delegate = new FaceRecordDelegate(this);

    auto *table = form::named<QTableView>("pWgt_table");
    table->setModel(m_model);
    table->setHorizontalHeader(m_header);
    // A view does not take ownership of its delegate, so the page is its parent.
    table->setItemDelegate(delegate);
    table->setShowGrid(false);
    // The view's own selection is off; a record is selected through its isSelected flag.
    table->setSelectionMode(QAbstractItemView::NoSelection);
    // Scrolling by whole items would jump a full row of 132 pixels at a time.
    table->setHorizontalScrollMode(QAbstractItemView::ScrollPerPixel);
    table->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    table->verticalHeader()->hide();
    // Photos are 108 high and start at the top of the cell, which leaves 24 pixels free below
    // them.
    table->verticalHeader()->setDefaultSectionSize(132);
    // Column widths come from the delegate's sizeHint() and from the headings; the last column
    // takes the space that is left.
    m_header->setSectionResizeMode(QHeaderView::ResizeToContents);
    m_header->setStretchLastSection(true);

    // Tells whether a record's row is in sight. visualRect() answers in viewport coordinates, so a
    // row scrolled away doesn't meet the viewport's rectangle. The cast holds because
    // loadPictures() passes records as the objects.
    m_pictures = new ListPictures(table, [=](const QObject *record) {
        const QRect row = table->visualRect(m_model->indexOf(static_cast<const JxSuspectAlertModel *>(record)));
        return row.intersects(table->viewport()->rect());
    });

    using Self = FaceRecordWgt;
    connect(m_header, &FaceRecordHeaderView::signaldidSelected, this, &Self::slot_didSelectedAll);
    connect(delegate, &FaceRecordDelegate::signaldidSelected, this, &Self::slot_didSelected);
    connect(delegate, &FaceRecordDelegate::signaldidClickedShowDetailBtn, this, &Self::slot_didClickedShowDetailBtn);
    connect(delegate, &FaceRecordDelegate::signaldidClickedDeleteBtn, this, &Self::slot_didClickedDeleteBtn);
    return table;
}

QWidget *FaceRecordWgt::createToolbar()
{
    m_fromTime = form::named<QCalendarDateTimeEdit>("pEdit_fromTime");
    m_toTime = form::named<QCalendarDateTimeEdit>("pEdit_toTime");
    m_fromTime->setFixedSize(200, 32);
    m_toTime->setFixedSize(200, 32);
    auto *dash = form::named<QFrame>("pFrame_line");
    dash->setFixedSize(18, 1);

    m_name = form::named<QLineEdit>("pEdit_search");
    m_name->setFixedSize(150, 32);
    m_name->setPlaceholderText(tr("请输入照片名称搜索"));
    // libraryOfEntry() translates these entries by position.
    m_libraryBox = faces::comboBox("pComboBox_searchBaseType",
                                   {tr("Base library type"), tr("White list Library"), tr("Black list Library")});
    // Starts with just its caption; the types are added once a library has been chosen.
    m_typeBox = faces::comboBox("pComboBox_searchTypeName", {tr("底库类目")});
    // The index of the entry is sent as the search condition: 0, 1 or 2.
    m_conditionBox = faces::comboBox("pComboBox_searchCondition",
                                     {tr("query criteria"), tr("unidentified person"), tr("identified person")});
    QPushButton *search = faces::button("pBtn_search", tr("搜索"), "filled");
    search->setFixedWidth(66);
    m_export = faces::button("pBtn_downloadRecord", tr("导出当前记录"), "outlined");
    // The constructor disables it through resetSearchCondition(), as nothing is selected yet.
    m_delete = faces::button("pBtn_deleteRecord", tr("删除记录"), "outlined");
    for (QWidget *tool : QWidgetList{m_libraryBox, m_typeBox, m_conditionBox, m_export, m_delete})
        tool->setFixedWidth(110);

    auto *period = form::named<QWidget>("timeWgt");
    auto *periodRow = form::row(period, 5);
    for (QWidget *part : QWidgetList{m_fromTime, dash, m_toTime})
        periodRow->addWidget(part);
    auto *tools = form::named<QWidget>("searchWgt");
    auto *toolRow = form::row(tools, 6);
    for (QWidget *tool : QWidgetList{m_name, m_libraryBox, m_typeBox, m_conditionBox, search, m_export, m_delete})
        toolRow->addWidget(tool);

    using Self = FaceRecordWgt;
    connect(m_name, &QLineEdit::returnPressed, this, &Self::on_pBtn_search_clicked);
    connect(search, &QPushButton::clicked, this, &Self::on_pBtn_search_clicked);
    connect(m_export, &QPushButton::clicked, this, &Self::on_pBtn_downloadRecord_clicked);
    connect(m_delete, &QPushButton::clicked, this, &Self::on_pBtn_deleteRecord_clicked);
    // Of the three boxes this one alone reacts at once, to load the types of the library. The
    // other two are read when records are next fetched or exported.
    connect(m_libraryBox, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &Self::slot_baseTypeSearchCurrentIndexChanged);

    return form::named<FoldingRow>("topWgt", period, tools, 6);
}
