/*
 * Builds the tabs for zones, shield zones, floor labels and sensitivity, and turns clicks on their
 * tools into changes of the canvas. The tools share OnButtonClicked(), which picks the action by
 * object name and leaves the drawing of zones and the limit on floors to the derived page. The
 * floor field and the selected label are kept in step both ways: selecting a label fills the
 * field, and typing rewrites the label. The canvas holds the shapes and labels; the button group
 * holds the sensitivity.
 */
#include "pages/aisettings/common/ThrownObjectPageBase.h"

#include "pages/aisettings/common/ZoneCanvas.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <Fennick/DrawView.h>

#include <QButtonGroup>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QRegExpValidator>
#include <QRegularExpression>

using namespace Fennick;
using form::named;

ThrownObjectPageBase::ThrownObjectPageBase(const char *name, const QString &floorWord, QWidget *parent)
    : DetectionPage(name, "m_pWidgetSettingMenu", parent)
    , m_otherSettings(makeForm("m_pWgtOtherSetting"))
    , m_floorRows(named<QVBoxLayout>("m_verticalLayoutFloor"))
    , m_floorNumber(named<QLineEdit>("m_pEditFoor"))
    , m_deleteFloor(makeTool("m_pBtnDelFlour", tr("删除楼层")))
    , m_floorWord(floorWord)
    , m_sensitivityGroup(new QButtonGroup(this))
{
    addSwitch("m_pLabelDetectDetail", tr("高空抛物功能"));
    QPushButton *lineButton = makeTool("m_pBtnLineDraw", tr("检测线绘制"));
    addTab("m_pBtnDetectArea", tr("检测区域设置"),
           makeToolColumn("m_pWgtDetectArea", {makeTool("m_pBtnAreaDraw", tr("区域框绘制")), lineButton,
                                               makeTool("m_pBtnDeleteDraw", tr("删除"))}),
           ZoneTab);
    addTab("m_pBtnShieldingArea", tr("屏蔽区域设置"),
           makeToolColumn("m_pWgtShieldingArea", {makeTool("m_pBtnShieldingAreaDraw", tr("区域框绘制")),
                                                  makeTool("m_pBtnShieldingDelDraw", tr("删除"))}),
           ZoneTab);
    addTab("m_pBtnTextSetting", tr("楼层设置"), makeFloorTools(), LabelTab);
    addTab("m_pBtnOtherSetting", tr("其他设置"), m_otherSettings->parentWidget(), FormTab);
    addOtherSettings();
    lineButton->hide();
    m_deleteFloor->hide();

    connect(addSaveRow(true), &QPushButton::clicked, this, &ThrownObjectPageBase::OnSave);
    connect(canvas()->getScene(), &DrawScene::itemsTextSelected, this, &ThrownObjectPageBase::OnItemTextSelected);
    connect(m_floorNumber, &QLineEdit::textChanged, this, &ThrownObjectPageBase::OnTextChanged);
}

void ThrownObjectPageBase::refreshPicture()
{
    // The base call comes first, so that the labels counted below are those of the refreshed
    // picture. The button is shown here but not hidden again; resetSettings() does that.
    DetectionPage::refreshPicture();
    if (!canvas()->floors().isEmpty())
        m_deleteFloor->show();
}

void ThrownObjectPageBase::addFloorItem(int x, int y, QString text)
{
    // The position is in pixels of the scene, not in device coordinates. With three labels, an
    // empty field and an empty text, the new label gets 4 and the floor word; with 12 in the field
    // it gets 12 and the floor word. A text that is passed in is used unchanged.
    const int count = canvas()->getScene()->getAllTexttems(-1).size();
    if (count >= maxFloors()) {
        ShowErrorTip(tr("The number of current floors exceeds the limit"), this);
        return;
    }
    if (text.isEmpty())
        text = (m_floorNumber->text().isEmpty() ? QString::number(count + 1) : m_floorNumber->text()) + m_floorWord;
    canvas()->addFloor(text, {x, y});
    m_deleteFloor->show();
}

void ThrownObjectPageBase::deleteSelectedFloor()
{
    // The selection is read once to decide whether to ask, and again after the answer, so what
    // goes is what is selected at that moment.
    const DrawScene *scene = canvas()->getScene();
    if (!scene->getSelectTexttems(-1).isEmpty() && confirm(tr("Are you sure to delete the selected floor?")))
        canvas()->removeEach(scene->getSelectTexttems(-1));
}

void ThrownObjectPageBase::OnButtonClicked()
{
    // The names must match those given to makeTool(). A direct call has no sender, which gives an
    // empty name and does nothing.
    const QString button = sender() ? sender()->objectName() : QString();
    if (button == "m_pBtnAreaDraw")
        drawDetectionZone();
    else if (button == "m_pBtnShieldingAreaDraw")
        drawShieldZone();
    else if (button == "m_pBtnLineDraw")
        drawLine();
    else if (button == "m_pBtnDeleteDraw" || button == "m_pBtnShieldingDelDraw")
        deleteSelection();
    else if (button == "m_pBtnAddFlour")
        addFloorItem(canvas()->sceneSize().width() / 2, canvas()->sceneSize().height() / 2, {});
    else if (button == "m_pBtnDelFlour")
        deleteSelectedFloor();
}

void ThrownObjectPageBase::OnItemTextSelected(QGraphicsItem *item)
{
    const auto *label = dynamic_cast<GraphicsTextItem *>(item);
    if (!label)
        return;
    // The label may have been written in another language. Selecting it must not rename it.
    const QString text = label->geText();
    // A label that starts with digits puts just these in the field, so "12F" shows 12. One without
    // leading digits, such as "Lobby", is shown whole.
    const QString number = QRegularExpression("^\\d+").match(text).captured();
    // Without the blocker, setText() would reach OnTextChanged(), which would write the number and
    // this page's floor word into the selected label.
    const QSignalBlocker blocker(m_floorNumber);
    m_floorNumber->setText(number.isEmpty() ? text : number);
}

void ThrownObjectPageBase::OnTextChanged(const QString &number)
{
    // With no label or several selected, the number just waits in the field for addFloorItem(). An
    // empty field empties the one selected label entirely, rather than leaving the floor word
    // alone.
    const QList<GraphicsTextItem *> selected = canvas()->getScene()->getSelectTexttems(-1);
    if (selected.size() == 1)
        selected.first()->seText(number.isEmpty() ? QString() : number + m_floorWord);
}

void ThrownObjectPageBase::resetSettings()
{
    // Level 0 matches no button, so all five end up unchecked.
    showSensitivityLevel(0);
    m_floorNumber->clear();
    m_deleteFloor->hide();
}

int ThrownObjectPageBase::sensitivityLevel() const
{
    // The buttons have the ids 0 to 4, and checkedId() is -1 if none is checked, so the result
    // runs from 0 for none to 5.
    return m_sensitivityGroup->checkedId() + 1;
}

void ThrownObjectPageBase::showSensitivityLevel(int level, bool enabled)
{
    // An exclusive group would keep its checked button.
    m_sensitivityGroup->setExclusive(false);
    // Level 3 checks the button with id 2. A level such as 0 or 6 matches no id and leaves all of
    // them unchecked.
    for (QAbstractButton *button : m_sensitivityGroup->buttons()) {
        button->setEnabled(enabled);
        button->setChecked(m_sensitivityGroup->id(button) + 1 == level);
    }
    // Exclusivity must come back, or the user could check several levels and checkedId() would no
    // longer stand for the choice.
    m_sensitivityGroup->setExclusive(true);
}

QPushButton *ThrownObjectPageBase::makeTool(const char *name, const QString &text)
{
    // A new tool also needs a branch for its name in OnButtonClicked(), or its clicks have no
    // effect.
    auto *button = named<QPushButton>(name, text);
    connect(button, &QPushButton::clicked, this, &ThrownObjectPageBase::OnButtonClicked);
    return button;
}

QWidget *ThrownObjectPageBase::makeFloorTools()
{
    // The three alternatives cover 1 to 9, 10 to 99 and 100. Zero and leading zeros, as in 07, do
    // not match.
    m_floorNumber->setValidator(new QRegExpValidator(QRegExp("^([1-9]|[1-9]\\d|100)$"), this));
    m_floorNumber->setToolTip(tr("please enter a number in the range of 1-100"));
    auto *number = new QWidget;
    QHBoxLayout *row = form::row(number, 6);
    row->addWidget(m_floorNumber);
    row->addWidget(named<QLabel>("label", tr("层")));

    QWidget *page = makeToolColumn("m_pWgtTextSetting", {named<QLabel>("m_pLabelFloorTips", tr("楼层编辑：")), number,
                                                         makeTool("m_pBtnAddFlour", tr("添加楼层")), m_deleteFloor});
    // The rows of m_floorRows go above the tools. The cast relies on makeToolColumn() giving the
    // page a box layout.
    static_cast<QBoxLayout *>(page->layout())->insertLayout(0, m_floorRows);
    return page;
}

void ThrownObjectPageBase::addOtherSettings()
{
    QList<QWidget *> levels;
    for (const auto &[name, text] : {std::pair{"m_pRadioSenLow", tr("低")},
                                     {"m_pRadioSenMidLow", tr("中低")},
                                     {"m_pRadioSenMid", tr("中")},
                                     {"m_pRadioSenMidHigh", tr("中高")},
                                     {"m_pRadioSenHigh", tr("高")}}) {
        auto *button = named<QRadioButton>(name, text);
        // The size of the list before the append is the id, so the order of the names above
        // defines the levels: low gets id 0 and reads as level 1, high gets id 4 and reads as
        // level 5. Inserting a name shifts the levels after it.
        m_sensitivityGroup->addButton(button, levels.size());
        levels.append(button);
    }
    QVBoxLayout *sensitivity = form::column(nullptr, 8);
    sensitivity->addLayout(leftAligned(levels, 24));
    sensitivity->addWidget(makeHint("m_pLabelSenTips", tr("灵敏度越高检测到的高空物体越小")));
    m_otherSettings->addRow(named<QLabel>("label_3", tr("告警灵敏度设置")), sensitivity);

    // No device has this setting, so its controls stay hidden.
    QWidget *page = m_otherSettings->parentWidget();
    auto *alarmGroup = new QButtonGroup(this);
    alarmGroup->addButton(named<QRadioButton>("m_pRadioAlarmClose", tr("关闭"), page), 0);
    alarmGroup->addButton(named<QRadioButton>("m_pRadioAlarmOpen", tr("打开"), page), 1);
    named<QLabel>("label_2", tr("告警弹窗推送"), page)->hide();
    for (QAbstractButton *button : alarmGroup->buttons())
        button->hide();
}

void ThrownObjectPageBase::drawLine()
{
    DrawScene *scene = canvas()->getScene();
    scene->setSelected(false);
    if (!scene->getAllDetectedLineItems(-1).isEmpty() &&
        !confirm(tr("There is currently a detection line. Do you want to redraw it?")))
        return;
    // Existing lines go before the tool is armed, so a new line replaces them instead of joining
    // them. If the user declines the question, the lines stay and the tool is left as it was.
    canvas()->removeEach(scene->getAllDetectedLineItems(-1));
    // startZone() writes to the same static limit, so without this line the corner count of the
    // last zone would apply to the line.
    DrawTool::m_nMaxPointCnt = 6;
    canvas()->setDrawShape(ShapeLine);
    canvas()->getView()->setFocus();
}
