// The widgets of the preferences dialog.

#include "pages/preferences/WgtPathConfig.h"

#include "core/QvDataCore.h"
#include "widgets/FormParts.h"
#include "widgets/frames/DialogCard.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

namespace {

// One check box of a group: its id there, its object name and its caption.
struct Choice
{
    int id;
    const char *name;
    QString text;
};

// A caption, a field, and a button unless it is null.
QLineEdit *addField(QGridLayout *grid, QLabel *caption, const char *name, QPushButton *button)
{
    auto *field = form::named<QLineEdit>(name);
    field->setFixedHeight(32);
    field->setTextMargins(6, 0, 0, 0);
    field->setFocusPolicy(Qt::ClickFocus);
    // Read once, before anything is added, because adding a widget raises the count and would put
    // the field one row below its caption. An empty grid already reports one row, so row 0 stays
    // empty.
    const int row = grid->rowCount();
    grid->addWidget(caption, row, 0);
    grid->addWidget(field, row, 1);
    if (button)
        grid->addWidget(button, row, 2);
    return field;
}

// Puts a small explanation below the field that was added last. The line is returned so that the
// caller can insert more into it.
QHBoxLayout *addHint(QGridLayout *grid, QLabel *hint)
{
    hint->setProperty("role", "hint");
    auto *line = form::row(nullptr, 12, {2, 0, 0, 12});
    line->addWidget(hint);
    line->addStretch();
    // Starts below the field and spans the button's column too; the caption's column stays empty.
    grid->addLayout(line, grid->rowCount(), 1, 1, 2);
    return line;
}

QButtonGroup *addChoices(QGridLayout *grid, QLabel *caption, std::initializer_list<Choice> choices, QObject *owner)
{
    // A button group is exclusive by default, so these check boxes act like radio buttons:
    // checking one clears the others.
    auto *group = new QButtonGroup(owner);
    const int row = grid->rowCount();
    grid->addWidget(caption, row, 0);
    int column = 0;
    for (const Choice &choice : choices) {
        auto *box = form::named<QCheckBox>(choice.name, choice.text);
        // A click does not take the focus from a text field.
        box->setFocusPolicy(Qt::TabFocus);
        group->addButton(box, choice.id);
        // Column 0 holds the caption, so the first choice goes to column 1; the three of the
        // similarity fill columns 1 to 3.
        grid->addWidget(box, row, ++column, Qt::AlignLeft);
        grid->setColumnMinimumWidth(column, 96);
    }
    return group;
}

} // namespace

// Creates the text rows and sets their member pointers. The grid has no parent until the caller
// adds it to the card. Button names must match the on_..._clicked slots, as connectSlotsByName()
// pairs them by name; renaming one here silently cuts its connection.
QGridLayout *WgtPathConfig::makeFields()
{
    auto *grid = new QGridLayout;
    grid->setHorizontalSpacing(10);
    grid->setVerticalSpacing(5);
    // The fields take the spare width.
    grid->setColumnStretch(1, 1);

    constexpr QSize buttonSize(61, 32);
    const auto chooseButton = [=](const char *name) { return makeButton(name, tr("更改"), buttonSize); };
    const auto saveButton = [=](const char *name) {
        // The second argument tells translators apart two buttons with the same source text: this
        // one saves, the other opens a picker.
        return makeButton(name, tr("更改", "saves what was typed"), buttonSize);
    };
    const auto addFolder = [grid](QLabel *caption, const char *name, QPushButton *change, QLabel *hint,
                                  const char *linkName) {
        QLineEdit *field = addField(grid, caption, name, change);
        // A path can only come from the folder picker, whose result is checked for being writable.
        // The focus policy below replaces the one set by addField().
        field->setReadOnly(true);
        field->setFocusPolicy(Qt::NoFocus);
        field->setContextMenuPolicy(Qt::NoContextMenu);
        auto *link = form::named<QPushButton>(linkName, tr("打开文件位置"));
        link->setStyleSheet("border: none; background: transparent; color: #26A5FF; font-size: 12px;");
        link->setCursor(Qt::PointingHandCursor);
        link->setFocusPolicy(Qt::NoFocus);
        // Index 0 is the hint and the stretch follows, so 1 puts the link right beside the hint.
        addHint(grid, hint)->insertWidget(1, link);
        return field;
    };

    m_recordPath =
        addFolder(makeLabel("labRecordPath", tr("录像存储路径")), "editRecordPath", chooseButton("pBtnChgRecordPath"),
                  makeLabel("label1", tr("本地录像在电脑中的存储位置")), "pBtnOpenRecordPath");
    m_capturePath = addFolder(makeLabel("labCapturePath", tr("拍照存储路径")), "editCapturePath",
                              chooseButton("pBtnChgCapturePath"),
                              makeLabel("label2", tr("本地抓拍图片在电脑中存储的位置")), "pBtnOpenCapturePath");
    // Has no button, since the log folder is fixed. The returned field is not kept; the
    // constructor finds it by name.
    addFolder(makeLabel("labLogPath", tr("Log Path")), "editLogPath", nullptr,
              makeLabel("label3", tr("Log location in the computer")), "pBtnOpenLogPath");

    m_deviceLimit =
        addField(grid, makeLabel("devTotal", tr("store dev number")), "editDevTotal", saveButton("pBtnChgShowTotal"));
    addHint(grid, makeLabel("label4", tr("Total number of devices allowed to be displayed by the organization")));

    m_name = addField(grid, makeLabel("appNameLbl", tr("软件名称  ")), "nameField", saveButton("modifyNameBtn"));
    return grid;
}

// Creates the rows of check boxes and their groups. The groups belong to the dialog, while the
// boxes go to the grid.
QGridLayout *WgtPathConfig::makeChoices()
{
    auto *grid = new QGridLayout;
    grid->setHorizontalSpacing(16);
    grid->setVerticalSpacing(11);
    // The captions take the spare width, which moves the boxes to the right.
    grid->setColumnStretch(0, 1);

    m_deviceInfoStays = addChoices(grid, makeLabel("labelStayAlways", tr("设备信息画面常驻")),
                                   {{On, "pBtn_Stay", tr("常驻")}, {Off, "pBtn_NotStay", tr("不常驻画面")}}, this);
    // On is 0 and Off is 1, whereas Protected is 1 and Unprotected 0. Compare ids with the
    // enumerators; converting one to bool would turn the switches around.
    m_latitude = addChoices(grid, makeLabel("labShowLocal", tr("画面显示设备经纬度")),
                            {{On, "pBtn_show", tr("显示")}, {Off, "pBtn_hide", tr("不显示")}}, this);

    // The dialog shows and stores these by itself.
    const auto addSwitch = [=](QLabel *caption, std::initializer_list<Choice> choices, const UserSwitch &preference) {
        QButtonGroup *group = addChoices(grid, caption, choices, this);
        // The lambda copies the preference, as it runs long after this call has returned.
        connect(group, &QButtonGroup::idClicked, this,
                [=](int choice) { QvDataCore::Instance()->preferences.store(preference, choice == On); });
        // Lets showLocalPreferences() select the stored value whenever the dialog is shown.
        m_switches.emplace_back(group, preference);
        return group;
    };
    // Kept as a member as well, because trial mode disables its On button.
    m_alarmPopUps = addSwitch(makeLabel("labelAlarmPop", tr("告警弹窗")),
                              {{On, "pBtn_AlarmPopAble", tr("开")}, {Off, "pBtn_AlarmPopUnable", tr("关")}},
                              userswitches::alarmsPopUp);

    m_similarity = addChoices(grid, makeLabel("labelFaceSimilar", tr("人脸识别相似度")),
                              {{High, "pBtn_FaceSimilarHigh", tr("高")},
                               {Medium, "pBtn_FaceSimilarMid", tr("中")},
                               {Low, "pBtn_FaceSimilarLow", tr("低")}},
                              this);
    // Not made by addSwitch(): a click is passed on as signalOverloadProtectionChanged() instead
    // of being stored here.
    m_overloadProtection = addChoices(
        grid, makeLabel("labelOverloadProtect", tr("应用过载保护")),
        {{Protected, "checkBoxOnOverloadProtect", tr("开")}, {Unprotected, "checkBoxOffOverloadProtect", tr("关")}},
        this);
    return grid;
}
