#include "DownloadForm.h"

#include "pages/recordings/WgtRecordDown.h"
#include "pages/recordings/downloads/QtTableModel.h"
#include "widgets/FormParts.h"
#include "widgets/frames/DialogCard.h"

#include <QButtonGroup>
#include <QCoreApplication>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPushButton>
#include <QStackedWidget>

namespace {

const char styleSheet[] = R"(
#pagePrepare, #pageCompeleted { background: white; }
#pushButton_downing, #pushButton_complete {
    background: transparent; border: none; border-bottom: 2px solid transparent; border-radius: 0; padding: 0;
    color: #b3becb; font-size: 16px; font-weight: bold;
}
#pushButton_downing:checked, #pushButton_complete:checked { color: #26A5FF; border-bottom-color: #26A5FF; }
#pushButton_pause, #pushButton_start, #pushButton_del {
    background: transparent; color: #26A5FF; border: 1px solid #26A5FF; border-radius: 6px; padding: 0 10px;
}
#pushButton_pause:pressed, #pushButton_start:pressed, #pushButton_del:pressed { background: lightblue; }
#pushButton_pause:disabled, #pushButton_start:disabled, #pushButton_del:disabled {
    color: lightgray; border-color: lightgray;
}
#pushButton_search { background: #26A5FF; color: white; border: none; border-radius: 4px; padding: 0 10px; }
#pushButton_search:pressed { margin: 2px; }
#lineEdit_search { border: 1px solid #d9e0eb; border-radius: 4px; background: white; padding: 0 4px; }
#label_line, #label_line2 { background: rgb(217, 224, 235); }
#tableView { background: white; border: 1px solid #edf2fa; }
)";

QPushButton *button(const char *name, const QString &text, QSize minimumSize)
{
    QPushButton *button = makeButton(name, text, minimumSize);
    button->setFixedHeight(minimumSize.height());
    button->setCursor(Qt::PointingHandCursor);
    return button;
}

QLabel *line(const char *name)
{
    auto *label = form::named<QLabel>(name);
    label->setFixedHeight(1);
    return label;
}

DownloadTable *table()
{
    auto *view = form::named<DownloadTable>("tableView");
    view->setMouseTracking(true);
    view->setContextMenuPolicy(Qt::CustomContextMenu);
    view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    view->setSelectionMode(QAbstractItemView::SingleSelection);
    view->setSelectionBehavior(QAbstractItemView::SelectRows);
    view->setShowGrid(false);
    view->verticalHeader()->hide();
    view->verticalHeader()->setMinimumSectionSize(50);
    view->verticalHeader()->setDefaultSectionSize(50);
    return view;
}

} // namespace

void DownloadTable::setIncomplete(bool isIncomplete)
{
    m_isIncomplete = isIncomplete;
    viewport()->update();
}

QString DownloadTable::emptyText() const
{
    if (static_cast<const QtTableModel *>(model())->isSearching())
        return QCoreApplication::translate("ModelStore", "no results found...");
    return m_isIncomplete ? WgtRecordDown::tr("Some downloads could not be loaded. Please open this page again later")
                          : WgtRecordDown::tr("No downloads");
}

void DownloadTable::paintEvent(QPaintEvent *event)
{
    QTableView::paintEvent(event);
    if (model()->rowCount() > 0)
        return;
    QPainter painter(viewport());
    painter.setPen(QColor(0x7D8B99));
    painter.drawText(viewport()->rect(), Qt::AlignCenter, emptyText());
}

DownloadForm::DownloadForm(QWidget *page)
    : stackedWidget(form::named<QStackedWidget>("stackedWidget"))
    , pagePrepare(form::named<QWidget>("pagePrepare"))
    , pageCompeleted(form::named<QWidget>("pageCompeleted"))
    , pushButton_downing(button("pushButton_downing", WgtRecordDown::tr("下载中"), {48, 40}))
    , pushButton_complete(button("pushButton_complete", WgtRecordDown::tr("已完成"), {48, 40}))
    , pushButton_pause(button("pushButton_pause", WgtRecordDown::tr("全部暂停"), {70, 28}))
    , pushButton_start(button("pushButton_start", WgtRecordDown::tr("全部开始"), {70, 28}))
    , pushButton_del(button("pushButton_del", WgtRecordDown::tr("全部删除"), {70, 28}))
    , lineEdit_search(form::named<QLineEdit>("lineEdit_search"))
    , pushButton_search(button("pushButton_search", WgtRecordDown::tr("搜索"), {48, 28}))
    , tableView(table())
{
    page->resize(749, 486);
    page->setStyleSheet(styleSheet);
    form::column(page)->addWidget(stackedWidget);
    stackedWidget->addWidget(pagePrepare);
    stackedWidget->addWidget(pageCompeleted);

    auto *tabs = form::row(nullptr, 30, {16, 0, 16, 0});
    auto *group = form::named<QButtonGroup>("buttonGroup", page);
    for (QPushButton *tab : {pushButton_downing, pushButton_complete}) {
        tab->setCheckable(true);
        group->addButton(tab);
        tabs->addWidget(tab);
    }
    tabs->addStretch();
    pushButton_downing->setChecked(true);

    lineEdit_search->setPlaceholderText(WgtRecordDown::tr("请输入关键词"));
    lineEdit_search->setFixedSize(140, 28);
    auto *actions = form::row(nullptr, 15, {16, 28, 16, 20});
    for (QPushButton *action : {pushButton_pause, pushButton_start, pushButton_del})
        actions->addWidget(action);
    actions->addStretch();
    actions->addWidget(lineEdit_search);
    actions->addWidget(pushButton_search);

    auto *list = form::column(nullptr, 0, {13, 0, 13, 13});
    list->addWidget(line("label_line2"));
    list->addWidget(tableView);

    auto *rows = form::column(pageCompeleted);
    rows->addLayout(tabs);
    rows->addWidget(line("label_line"));
    rows->addLayout(actions);
    rows->addLayout(list, 1);
}
