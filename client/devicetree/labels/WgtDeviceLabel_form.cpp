/*
 * Builds the editor's widgets and connects them to its slots. The constructor calls
 * _InitializeWidget(), whose make functions fill the member pointers and return parts that the
 * surrounding layouts adopt, and then _InitializeConfirmDeleteWgt() for the separate question
 * before a deletion. Object names tie the widgets to the style sheet, and the order in which items
 * and pages are added matters to the code that later inserts chips and switches pages.
 */
#include "WgtDeviceLabel.h"

#include "core/models/ModelStore.h"
#include "devicetree/labels/FlowLayout.h"
#include "devicetree/labels/LabelChip.h"
#include "devicetree/organisation/DelegateStore.h"
#include "devicetree/organisation/StoreDelegateBase.h"
#include "devicetree/rows/RowViews.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CharacterFilter.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QStackedWidget>

namespace {

constexpr int captionWidth = 64;

// The selectors use the object names given below, so a widget that is renamed there loses its
// style without any error.
const char styleSheetText[] = R"(
#fm_Background { background: #FFFFFF; border-radius: 10px; }
QLabel, QCheckBox, QPushButton { color: #3D5266; font-size: 14px; }
#LabelTitle { font-size: 18px; }
#widget_3, #widget_4 { border: 1px solid #C5C9CE; border-radius: 2px; }
#lineEdit { border: 1px solid #C5C9CE; background: #F5F8FA; font-size: 12px; padding: 0 4px; }
#pBtnCustom, #pBtnTextDetermine, #pBtnTextCancel { border: none; background: transparent; padding: 0 2px; }
#pBtnTextDetermine { color: #26A5FF; }
#m_pBtnAddDev, #m_pBtnDelDev { background: white; border: none; border-top: 1px solid #D9E0EB; text-align: left; padding-left: 15px; }
#m_pBtnAddDev:hover, #m_pBtnDelDev:hover, #pBtnCustom:hover { color: #26A5FF; }
#pBtnCancel, #pBtnDetermine, #pBtnKeep, #pBtnDelete { border: 1px solid #d0d9e4; border-radius: 4px; background: white; }
#pBtnDetermine, #pBtnDelete { border: none; background: #26A5FF; color: #ffffff; }
#pBtnDetermine:disabled { background: #BFE3FF; }
#confirmDelete { background: white; border: 1px solid #D0D3D6; border-radius: 8px; }
#confirmDelete QLabel {
    padding-left: 30px; background: url(:/DevLabel/Assets/Image/DevLabel/warning.svg) no-repeat left center;
}
)";

// Slot may be a member function of the editor or a lambda. The editor is the context of the
// connection, which therefore ends with it.
template <typename Slot>
QPushButton *button(const char *name, const QString &text, WgtDeviceLabel *editor, Slot slot)
{
    auto *made = form::named<QPushButton>(name, text);
    QObject::connect(made, &QPushButton::clicked, editor, slot);
    return made;
}

// The stretch pushes both buttons to the right, with the confirming one last. The layout has no
// parent until the caller adds it to another.
QLayout *dialogButtons(QPushButton *cancel, QPushButton *confirm, const QMargins &margins)
{
    auto *row = form::row(nullptr, 15, margins);
    row->addStretch();
    for (QPushButton *each : {cancel, confirm}) {
        each->setFixedSize(74, 36);
        row->addWidget(each);
    }
    return row;
}

QLabel *caption(const char *name, const QString &text)
{
    auto *label = form::named<QLabel>(name, text);
    label->setFixedSize(captionWidth, LabelChip::rowHeight);
    // The same 8 pixels at the top as in the row of presets, so that the caption lines up with it.
    label->setContentsMargins(0, 8, 0, 0);
    return label;
}

} // namespace

void WgtDeviceLabel::_InitializeWidget()
{
    setObjectName("WgtDeviceLabel");
    setStyleSheet(styleSheetText);
    resize(1061, 825);

    auto *labelRow = form::row(nullptr, 30, {20, 20, 15, 0});
    // Aligned to the top so that the caption stays beside the first row when chips wrap onto more
    // rows.
    labelRow->addWidget(caption("LabelType", tr("标签类型")), 0, Qt::AlignTop);
    labelRow->addWidget(makeLabelArea(), 1);

    auto *deviceRow = form::row(nullptr, 30, {20, 10, 15, 0});
    deviceRow->addWidget(caption("LabelSelectDev", tr("选择设备")), 0, Qt::AlignTop);
    // Equal stretch factors give the tree and the list of chosen cameras the same share of the
    // width.
    deviceRow->addWidget(makeSourceTree(), 1);
    deviceRow->addWidget(makeSelectedList(), 1);

    auto *column = form::column(form::panel(this), 10, {20, 20, 20, 20});
    column->addWidget(form::named<QLabel>("LabelTitle", tr("设备标签")));
    column->addLayout(labelRow);
    // Only this row stretches, so the cameras get the spare height. The label area has the height
    // that adjustWgtLabelHeight() sets.
    column->addLayout(deviceRow, 1);
    column->addLayout(dialogButtons(button("pBtnCancel", tr("取消"), this, &WgtDeviceLabel::onBtnCancel),
                                    button("pBtnDetermine", tr("确定"), this, &WgtDeviceLabel::onBtnDetermine),
                                    {0, 15, 15, 0}));
}

QWidget *WgtDeviceLabel::makeLabelArea()
{
    m_labelArea = form::named<QWidget>("WgtLabel", this);
    m_pFlowLayout = new FlowLayout(m_labelArea, 0, 10, 15);
    // The presets are one item of the flow layout, so they wrap as a block. The add control must
    // come last, because addCustomLabel() takes the last item to insert a chip before it.
    m_pFlowLayout->addWidget(makePresetRow());
    m_pFlowLayout->addWidget(makeAddControl());
    return m_labelArea;
}

QWidget *WgtDeviceLabel::makePresetRow()
{
    auto *presets = form::named<QWidget>("widget");
    presets->setFixedHeight(LabelChip::rowHeight);
    auto *row = form::row(presets, 20, {0, 8, 10, 0});
    for (const char *name : presetLabelNames) {
        // Counts from 1, as each box is appended to m_presets at the end of its turn. It selects
        // the icon and the object name, but is not the label's id: fromPlatformGetCustomLabel()
        // sets that once the service has sent it.
        const int number = m_presets.size() + 1;
        auto *box = new QCheckBox(labelText(name));
        box->setObjectName(QString("CheckBox_%1").arg(number));
        // The untranslated name, by which the service's labels are matched and which
        // collectLabels() passes on. The text of the box may be translated.
        box->setProperty("labelName", QString(name));
        box->setIcon(QIcon(presetLabelIcon(number)));
        connect(box, &QCheckBox::clicked, this, &WgtDeviceLabel::onClickedLabel);
        row->addWidget(box);
        m_presets.append(box);
    }
    return presets;
}

QWidget *WgtDeviceLabel::makeAddControl()
{
    m_pStackedCustom = form::named<QStackedWidget>("m_pStackedCustom");
    m_pStackedCustom->setFixedHeight(LabelChip::rowHeight);
    // Appends a page and returns its row layout. The first call makes page 0, AddButtonPage, and
    // the second page 1, NamePage; swapping them would show the wrong page.
    const auto addPage = [this] {
        auto *page = new QWidget;
        m_pStackedCustom->addWidget(page);
        return form::row(page, 5, {0, 7, 0, 0});
    };

    auto *add = button("pBtnCustom", tr("custom label"), this, &WgtDeviceLabel::onBtnCustomClicked);
    add->setIcon(QIcon(":/DevLabel/Assets/Image/DevLabel/icon_add.svg"));
    QHBoxLayout *buttonPage = addPage();
    buttonPage->addWidget(add);
    buttonPage->addStretch();

    m_newName = form::named<QLineEdit>("lineEdit");
    m_newName->setPlaceholderText(tr("Please enter a custom theme"));
    m_newName->setMaxLength(10);
    m_newName->setFixedSize(130, 23);
    // Punctuation and spaces can't be entered, so the name needs no such check when it is
    // confirmed.
    forbidCharacters(m_newName, QString::fromUtf16(namePunctuation) + ' ');
    // Return in the field does the same as the button beside it.
    connect(m_newName, &QLineEdit::returnPressed, this, &WgtDeviceLabel::onBtnTextDetermine);
    QHBoxLayout *namePage = addPage();
    namePage->addWidget(m_newName);
    namePage->addWidget(button("pBtnTextDetermine", tr("Determine"), this, &WgtDeviceLabel::onBtnTextDetermine));
    namePage->addWidget(button("pBtnTextCancel", tr("cancel"), this, &WgtDeviceLabel::onBtnTextCancel));
    return m_pStackedCustom;
}

QWidget *WgtDeviceLabel::makeSourceTree()
{
    m_tree = form::named<StoreDelegateBase>("treeView_Org");
    m_tree->setAutoScrollMargin(5);
    m_tree->GetModel()->setModelType(ModelStore::LabelSource);
    // The delegate only reports the click on a check box; the slot decides whether the tick is
    // allowed within the limit.
    connect(m_tree->GetDelegate(), &DelegateStore::signalChangeCheckBox, this,
            &WgtDeviceLabel::onChangeStoreTreeCheckBox);
    // Kept in a member because onAddOrDelBtns() compares it with the sender to tell adding from
    // removing.
    m_pBtnAddDev = button("m_pBtnAddDev", tr("+ 添加"), this, &WgtDeviceLabel::onAddOrDelBtns);
    m_pBtnAddDev->setFixedHeight(30);

    auto *frame = form::named<QFrame>("widget_3");
    auto *treeRow = form::row(nullptr, 0, {5, 5, 5, 5});
    treeRow->addWidget(m_tree);
    auto *column = form::column(frame);
    column->addLayout(treeRow);
    column->addWidget(m_pBtnAddDev);
    return frame;
}

QWidget *WgtDeviceLabel::makeSelectedList()
{
    m_selectAll = form::named<QCheckBox>("checkBox");
    m_selectAll->setFixedSize(16, 16);
    // Connected to clicked, so that setChecked() in code, as when a single row is unticked,
    // doesn't tick or untick all rows.
    connect(m_selectAll, &QCheckBox::clicked, this, &WgtDeviceLabel::onSelectListViewAllDevice);
    auto *heading = form::row(nullptr, 8, {12, 8, 12, 8});
    heading->addWidget(m_selectAll);
    heading->addWidget(form::named<QLabel>("devName", tr("已选设备")), 1);

    // A view owns neither its model nor its delegate, so both are given the editor instead.
    m_pListModel = new ModelStore(this);
    m_pListModel->setModelType(ModelStore::SelectedList);
    auto *delegate = new DelegateStore(this, true);
    connect(delegate, &DelegateStore::signalChangeCheckBox, this, &WgtDeviceLabel::onChangeListViewCheckBox);
    auto *list = form::named<QListView>("listView");
    prepareRowView(list);
    // Appended to the sheet that the view already has, so this must follow prepareRowView();
    // setting it alone would discard the earlier rules.
    list->setStyleSheet(list->styleSheet() + "QListView { background: #F5F8FA; }");
    list->setItemDelegate(delegate);
    list->setModel(m_pListModel);

    // Shares its slot with the add button. It needs no member, as any other sender counts as this
    // one.
    auto *remove = button("m_pBtnDelDev", tr("- 删除"), this, &WgtDeviceLabel::onAddOrDelBtns);
    remove->setFixedHeight(30);

    auto *frame = form::named<QFrame>("widget_4");
    auto *column = form::column(frame);
    column->addLayout(heading);
    column->addWidget(list);
    column->addWidget(remove);
    return frame;
}

void WgtDeviceLabel::_InitializeConfirmDeleteWgt()
{
    // The dialog flag makes this a window of its own although the editor is its parent. It is
    // destroyed with the editor, but takes no space in its layouts.
    m_pWgtConfirmDelete = form::named<QFrame>("confirmDelete", this, Qt::Dialog | Qt::FramelessWindowHint);
    // Blocks the editor while the question is open, so the chip in m_chipToDelete can't be changed
    // by another click there.
    m_pWgtConfirmDelete->setWindowModality(Qt::WindowModal);
    m_pWgtConfirmDelete->setFixedSize(380, 150);

    auto *column = form::column(m_pWgtConfirmDelete, 0, {30, 20, 20, 20});
    column->addWidget(new QLabel(tr("Are you sure to delete this tag?")), 1);
    // Cancelling just hides the window. m_chipToDelete may stay set: only a confirmation uses it,
    // and the next click on a delete button replaces it.
    column->addLayout(dialogButtons(button("pBtnKeep", tr("cancel"), this, [this] { m_pWgtConfirmDelete->hide(); }),
                                    button("pBtnDelete", tr("confirm"), this, &WgtDeviceLabel::onConfirmDeleteLabelWgt),
                                    {}));
}
