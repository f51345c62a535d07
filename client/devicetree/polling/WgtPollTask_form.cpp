// The widgets of the polling-task editor.

#include "devicetree/polling/WgtPollTask.h"

#include "core/models/ModelStore.h"
#include "devicetree/organisation/DelegateStore.h"
#include "devicetree/organisation/StoreDelegateBase.h"
#include "devicetree/rows/RowViews.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CharacterFilter.h"
#include "widgets/frames/DialogCard.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QLabel>
#include <QListView>
#include <QPushButton>

namespace {

// The selectors refer to the object names given below, so a renamed widget silently loses its
// style.
constexpr auto styles = R"(
#wgtWidget { background: white; border-radius: 10px; }
QLabel, QCheckBox, #m_pBtnAddDev, #m_pBtnDelDev { color: #3D5266; font-size: 14px; }
#addPoll_2 { font-size: 18px; font-weight: 600; }
#widget, #widget_5 { border: 1px solid #C9CED5; border-radius: 2px; }
#widget_2, #widget_4 { background: #F5F8FB; border-bottom: 1px solid #D9E0EB; }
#m_pBtnAdd { border: none; border-image: url(:/VideoPolling/Assets/Image/VideoPolling/icon_xy.svg); }
#m_pBtnAddDev, #m_pBtnDelDev {
    background: white; border: none; border-top: 1px solid #D9E0EB; text-align: left; padding-left: 15px;
}
#m_pBtnAddDev:hover, #m_pBtnDelDev:hover { color: #26A5FF; }
#m_pBtnDelDev:disabled { color: #ADB9C7; })";

// The view takes the spare height between a header and a button of fixed height. The pane starts
// without a parent and gets one when it is put into the grid.
QFrame *makePane(const char *name, QFrame *header, QWidget *view, QPushButton *button)
{
    header->setFixedHeight(32);
    button->setFixedHeight(30);
    auto *pane = form::named<QFrame>(name);
    auto *column = form::column(pane);
    column->addWidget(header);
    column->addWidget(view, 1);
    column->addWidget(button);
    return pane;
}

} // namespace

// The two panes have to be made before the button group, because they create the add and delete
// buttons that go into it.
void WgtPollTask::makeForm()
{
    setObjectName("WgtPollTask");
    setStyleSheet(styles);
    resize(1138, 830);

    m_title = makeLabel("addPoll_2", tr("添加轮巡"));
    QPushButton *close = makeCloseButton("closeWidget_2");
    auto *titleBar = form::row(nullptr);
    titleBar->addWidget(m_title, 1);
    titleBar->addWidget(close);

    m_name = form::named<QLineEdit>("lineEdit_2");
    m_name->setMinimumHeight(30);
    // A longer stored name is shown cut, which is why showTask remembers both the loaded and the
    // shown form.
    m_name->setMaxLength(20);
    m_name->setPlaceholderText(tr("Please enter a theme"));
    forbidCharacters(m_name, QString::fromUtf16(namePunctuation) + ' ');

    // Does the same as the add button: slotPushOrPullBtns treats any sender but the delete button
    // as a request to add.
    auto *arrow = form::named<QPushButton>("m_pBtnAdd");
    arrow->setFixedSize(16, 20);
    // Holds the name and both panes, so that setBusy can disable them in one call. The cancel and
    // close buttons lie outside it and keep working during a load.
    m_fields = form::named<QWidget>("fields");
    auto *picker = form::box<QGridLayout>(m_fields, 18, {});
    picker->addWidget(makeLabel("pollName_2", tr("轮巡主题")), 0, 0);
    picker->addWidget(m_name, 0, 1);
    picker->addWidget(makeLabel("selectDev_2", tr("选择设备")), 1, 0, Qt::AlignTop);
    picker->addWidget(makeTreePane(), 1, 1);
    picker->addWidget(arrow, 1, 2);
    picker->addWidget(makeListPane(), 1, 3);
    // The two panes share the spare width equally, and the arrow between them keeps its own.
    picker->setColumnStretch(1, 1);
    picker->setColumnStretch(3, 1);

    QPushButton *cancel = makeButton("cancel_2", tr("取消"), {80, 36});
    m_confirm = makePrimaryButton("add_2", tr("确认"), {80, 36});
    auto *buttons = form::row(nullptr, 15);
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(m_confirm);

    QFrame *card = form::panel(this, "wgtWidget");
    auto *column = form::column(card, 20, {28, 20, 28, 22});
    column->addLayout(titleBar);
    column->addWidget(m_fields, 1);
    column->addLayout(buttons);

    // The group merges the clicks of three buttons into one signal that tells which was pressed.
    // None of them is to stay down, so it is not exclusive.
    auto *transfers = new QButtonGroup(this);
    transfers->setExclusive(false);
    for (QPushButton *button : {m_pBtnAddDev, m_pBtnDelDev, arrow})
        transfers->addButton(button);
    connect(transfers, qOverload<QAbstractButton *>(&QButtonGroup::buttonClicked), this,
            &WgtPollTask::slotPushOrPullBtns);
    connect(m_confirm, &QPushButton::clicked, this, &WgtPollTask::slotConfirmBtn);
    // Cancelling hides nothing here. The signal marks the editor as closing, so that no draft is
    // kept, and leaves the hiding to whoever listens.
    connect(cancel, &QPushButton::clicked, this, &WgtPollTask::signalClose);
    connect(close, &QPushButton::clicked, this, &WgtPollTask::signalClose);
}

QWidget *WgtPollTask::makeTreePane()
{
    auto *header = form::named<QFrame>("widget_4");
    form::row(header, 0, {12, 0, 12, 0})->addWidget(makeLabel("devName_3", tr("待轮巡设备")));

    m_tree = form::named<StoreDelegateBase>("treeView_Org");
    m_tree->GetModel()->setModelType(ModelStore::PollingSource);
    // A click on a tick box goes through the slot, where the device limit is applied.
    connect(m_tree->GetDelegate(), &DelegateStore::signalChangeCheckBox, this, &WgtPollTask::slotChangePollCheckBox);

    m_pBtnAddDev = makeButton("m_pBtnAddDev", tr("+ 添加"));
    return makePane("widget_5", header, m_tree, m_pBtnAddDev);
}

QWidget *WgtPollTask::makeListPane()
{
    m_selectAll = form::named<QCheckBox>("checkBox_2", tr("全选"));
    // Uses clicked, which setChecked does not emit. The slots can therefore set this box to match
    // the rows without ticking or clearing all of them.
    connect(m_selectAll, &QCheckBox::clicked, this, &WgtPollTask::slotSelectAllDevice);
    auto *header = form::named<QFrame>("widget_2");
    auto *heading = form::row(header, 0, {12, 0, 12, 0});
    heading->addWidget(m_selectAll);
    heading->addStretch();
    heading->addWidget(makeLabel("devName_2", tr("已选设备")));

    // Separate from the tree's model, so that ticking a row here does not tick the camera in the
    // tree.
    m_listModel = new ModelStore(this);
    m_listModel->setModelType(ModelStore::SelectedList);
    auto *delegate = new DelegateStore(this, true);
    connect(delegate, &DelegateStore::signalChangeCheckBox, this, &WgtPollTask::slotChangeDevListCheckBox);
    connect(delegate, &DelegateStore::signalPollDevSort, this, &WgtPollTask::slotPollDevSort);
    auto *list = form::named<QListView>("listView_2");
    prepareRowView(list);
    // A view does not take ownership of its delegate, which belongs to the editor instead.
    list->setItemDelegate(delegate);
    list->setModel(m_listModel);

    m_pBtnDelDev = makeButton("m_pBtnDelDev", tr("- 删除"));
    // Nothing is ticked at first. From then on updateDelButtonState decides.
    m_pBtnDelDev->setEnabled(false);
    return makePane("widget", header, list, m_pBtnDelDev);
}
