/*
 * Puts common Qt controls on one page and walks through their states: filled in, with an open list
 * and with a context menu. openControls() builds the page from the small helpers above it, and
 * useControls() then finds the named fields by their object names. The steps check no values
 * themselves.
 */
#include "support/Language.h"
#include "support/TestCase.h"

#include <widgets/FormParts.h>

#include <QtWidgets>

using tour::say;

namespace {

// The row has no parent yet. Qt gives the widgets their parent when the row is added to the column
// of the page, which then owns them.
QLayout *rowOf(std::initializer_list<QWidget *> widgets)
{
    auto *row = form::row(nullptr, 12);
    for (QWidget *widget : widgets)
        row->addWidget(widget);
    return row;
}

// Sets a property in passing and returns the widget with its own type, so it can be used inside a
// list. A name that the class doesn't declare, such as "primary" on a button, becomes a dynamic
// property, which a style can read.
template <class Widget>
Widget *with(Widget *widget, const char *property, const QVariant &value)
{
    widget->setProperty(property, value);
    return widget;
}

QWidget *cameraTable()
{
    auto *table = form::named<QTableWidget>("table", 20, 2);
    table->setHorizontalHeaderLabels({say("Camera", "摄像机"), say("State", "状态")});
    table->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    table->verticalHeader()->hide();
    table->setSelectionBehavior(QAbstractItemView::SelectRows);
    for (int row = 0; row < table->rowCount(); ++row) {
        // The table takes ownership of its items. Rows count from 0 but names from 1, so the last
        // row, 19, is "Aisle 20".
        table->setItem(row, 0, new QTableWidgetItem(say("Aisle %1", "通道 %1").arg(row + 1)));
        table->setItem(row, 1, new QTableWidgetItem(say("Online", "在线")));
    }
    return table;
}

QWidget *branchTree()
{
    auto *tree = new QTreeWidget;
    tree->setHeaderHidden(true);
    for (const QString &region : {say("North", "北区"), say("South", "南区")}) {
        auto *item = new QTreeWidgetItem(tree, {region});
        (new QTreeWidgetItem(item, {say("Shop", "门店")}))->setCheckState(0, Qt::Checked);
    }
    // One region is open and the other closed, so both states of a branch can be seen.
    tree->topLevelItem(0)->setExpanded(true);
    return tree;
}

// Controls without a style sheet of their own.
QWidget *openControls()
{
    auto *quality = form::named<QComboBox>("quality");
    quality->addItems({say("High definition", "高清"), say("Standard", "标清"), say("Fluent", "流畅")});
    auto *tabs = new QTabWidget;
    tabs->addTab(cameraTable(), say("Cameras", "摄像机"));
    tabs->addTab(new QWidget, say("Alarms", "告警"));

    auto *page = new QWidget;
    page->setWindowTitle(say("Controls", "控件"));
    page->resize(720, 460);
    auto *column = form::column(page, 16, {20, 20, 20, 20});
    column->addLayout(
        rowOf({with(form::named<QLineEdit>("name"), "placeholderText", say("Name", "名称")), quality, new QSpinBox,
               with(new QPushButton(say("Save", "保存")), "primary", true), new QPushButton(say("Cancel", "取消")),
               with(new QPushButton(say("Delete", "删除")), "enabled", false)}));
    // Radio buttons with the same parent exclude each other, so Night stays off while Day is
    // checked.
    column->addLayout(
        rowOf({with(new QCheckBox(say("Motion", "移动")), "checked", true), new QCheckBox(say("Sound", "声音")),
               with(new QRadioButton(say("Day", "白天")), "checked", true), new QRadioButton(say("Night", "夜间")),
               with(new QSlider(Qt::Horizontal), "value", 40), with(new QProgressBar, "value", 65)}));
    column->addLayout(rowOf({branchTree(), tabs}));
    return page;
}

void useControls(tour::User &user)
{
    user.step("they are filled in");
    user.click("table");
    user.click("name");
    user.type("Front door");

    user.step("a list is open");
    user.click("quality");

    user.step("the menu of a field");
    // The open list has to go first, as a popup takes the next click for itself.
    user.press(Qt::Key_Escape);
    user.click("name", Qt::RightButton);

    user.step("it is closed");
    user.press(Qt::Key_Escape);
}

} // namespace

static const tour::TestCase standardControls("StandardControls", openControls, useControls);
