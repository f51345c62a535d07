/*
 * Builds the frame of a detection page and controls which parts of it are visible. The constructor
 * lays out the header, a stack of tab pages beside the canvas, and the connections; derived pages
 * then add their switch, tabs and save row. A tab's index ties together its stack page, its button
 * id and its entry in m_tabKinds, and showTab() relies on all three. While the switch is off,
 * shades cover the tab bar and the work area.
 */
#include "core/QvDataCore.h"
#include "pages/aisettings/common/DetectionPage.h"
#include "pages/aisettings/common/ZoneCanvas.h"
#include "widgets/FormParts.h"
#include "widgets/controls/QShawdeWidget.h"
#include "widgets/controls/SwitchButton.h"

#include <QButtonGroup>
#include <QEvent>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>

using form::named;

namespace {

constexpr int toolColumnWidth = 100;
constexpr int headerHeight = 40;

// The selectors in brackets match dynamic properties set in addTab(), makeHint() and addSwitch().
// Qt evaluates them when it polishes a widget, so changing such a property later needs a new
// polish to show.
constexpr auto styles = R"(
QPushButton[tab="true"] {
    background: transparent; border: none; border-bottom: 2px solid transparent; padding: 0 12px; color: #5E6D7D;
    min-width: 76px;
}
QPushButton[tab="true"]:hover { color: #26A5FF; }
QPushButton[tab="true"]:checked { color: #26A5FF; border-bottom-color: #26A5FF; }
QFrame#line { background: #D9E0EB; }
QLabel[hint="true"] { color: #7D8B99; }
QLabel[heading="true"] { font-weight: 600; })";

} // namespace

DetectionPage::DetectionPage(const char *name, const char *tabBarName, QWidget *parent)
    : QWidget(parent)
    , m_tabGroup(new QButtonGroup(this))
    , m_tabBar(named<QWidget>(tabBarName))
    , m_operateArea(named<QWidget>("m_pWidgetOperate"))
    , m_stack(named<QStackedWidget>("stackedWidget"))
    , m_canvas(named<ZoneCanvas>("wgtPicInfo"))
    , m_header(form::row(nullptr, 10))
{
    setObjectName(name);
    setStyleSheet(styles);

    // The stretch stays last and keeps the tabs to the left, because addTab() inserts each button
    // in front of it.
    form::row(m_tabBar)->addStretch();
    m_header->addWidget(m_tabBar, 1);
    auto *line = named<QFrame>("line");
    line->setFixedHeight(1);

    QHBoxLayout *body = form::row(nullptr, 12);
    body->addWidget(m_stack);
    body->addWidget(m_canvas, 1);
    form::column(m_operateArea, 10, {0, 12, 0, 0})->addLayout(body, 1);

    QVBoxLayout *layout = form::column(this, 0, {10, 4, 10, 10});
    layout->addLayout(m_header);
    layout->addWidget(line);
    layout->addWidget(m_operateArea, 1);

    connect(m_tabGroup, qOverload<QAbstractButton *>(&QButtonGroup::buttonClicked), this,
            &DetectionPage::OnSwitchTabWidget);
    // The signal comes for any camera; showNewSnapshot() drops those the page does not show.
    connect(QvDataCore::Instance(), &QvDataCore::signalUpdateThumbnail, this, &DetectionPage::showNewSnapshot);
}

void DetectionPage::addSwitch(const char *labelName, const QString &label, const char *switchName)
{
    auto *title = named<QLabel>(labelName, label);
    title->setProperty("heading", true);
    title->setFixedHeight(headerHeight);
    m_switch = named<SwitchButton>(switchName);
    m_switch->setFixedSize(44, 20);
    m_switch->setBgColor("#D5D5D5", "#26A5FF");
    m_switch->setSliderColor("#FFFFFF", "#FFFFFF");
    // Fixed positions put the title and the switch before the tab bar, which the constructor has
    // already added.
    m_header->insertWidget(0, title);
    m_header->insertWidget(1, m_switch);
    m_header->insertSpacing(2, 16);
    m_lockedByRequests.append(m_switch);
    connect(m_switch, &SwitchButton::checkedChanged, this, &DetectionPage::OnChangedStatus);

    // The shades are no part of a layout, so nothing resizes them along with the widgets they
    // cover. The event filter does that through updateShade().
    for (QWidget *covered : {m_operateArea, m_tabBar}) {
        m_shades.append(new QShawdeWidget(covered));
        covered->installEventFilter(this);
    }
}

void DetectionPage::addTab(const char *name, const QString &text, QWidget *page, TabKind kind)
{
    const int index = m_stack->addWidget(page);
    auto *button = named<QPushButton>(name, text);
    button->setProperty("tab", true);
    button->setCheckable(true);
    button->setFixedHeight(headerHeight);
    // The index is also the position in the bar, so the tabs appear in the order in which they are
    // added.
    static_cast<QBoxLayout *>(m_tabBar->layout())->insertWidget(index, button);
    m_tabGroup->addButton(button, index);
    // Must come before showTab(), which reads the kind of the tab it shows.
    m_tabKinds.append(kind);
    if (index == 0)
        showTab(0);
}

QPushButton *DetectionPage::addSaveRow(bool showsTip)
{
    QLabel *tip = makeHint("m_pDetectEidtTips", tr("提示：区域框绘制请务必绘制凸多边形"));
    QPushButton *save = makeSaveButton("m_pBtnSave");
    // The left margin is the tool column plus the gap of 12 beside it, 112 in all, so the tip
    // starts at the left edge of the canvas.
    QHBoxLayout *row = form::row(nullptr, 0, {toolColumnWidth + 12, 0, 0, 0});
    static_cast<QBoxLayout *>(m_operateArea->layout())->addLayout(row);
    row->addWidget(tip);
    row->addStretch();
    row->addWidget(save);
    // A tip that is not wanted stays out of m_tip, or showTab() would reveal it on the next zone
    // tab.
    if (showsTip)
        m_tip = tip;
    else
        tip->hide();
    return save;
}

// Qt calls slots in the order of their connection. A handler that a page connects to the returned
// button thus runs after the one set here and finds the zone already finished.
QPushButton *DetectionPage::makeSaveButton(const char *name)
{
    auto *button = named<QPushButton>(name, tr("保存"));
    button->setProperty("primary", true);
    button->setMinimumWidth(80);
    m_lockedByRequests.append(button);
    // A zone that has not been closed with a right click still has a corner that follows the pointer.
    connect(button, &QPushButton::clicked, this, [] { Fennick::DrawTool::finishUnfinished(); });
    return button;
}

void DetectionPage::lockDuringRequests(QWidget *fields)
{
    // Disabling a widget disables its children too, so one container is enough for a group of
    // fields.
    m_lockedByRequests.append(fields);
}

QWidget *DetectionPage::makeToolColumn(const char *name, const QList<QWidget *> &tools)
{
    auto *page = named<QWidget>(name);
    QVBoxLayout *column = form::column(page, 10);
    for (QWidget *tool : tools)
        column->addWidget(tool);
    column->addStretch();
    return page;
}

QFormLayout *DetectionPage::makeForm(const char *name)
{
    // The caller gets only the layout; the widget to pass to addTab() is its parentWidget().
    auto *layout = new QFormLayout(named<QWidget>(name));
    layout->setContentsMargins(0, 12, 0, 0);
    layout->setHorizontalSpacing(24);
    layout->setVerticalSpacing(20);
    layout->setLabelAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    return layout;
}

QLabel *DetectionPage::makeHint(const char *name, const QString &text)
{
    auto *label = named<QLabel>(name, text);
    label->setProperty("hint", true);
    return label;
}

QHBoxLayout *DetectionPage::leftAligned(const QList<QWidget *> &widgets, int spacing)
{
    QHBoxLayout *row = form::row(nullptr, spacing);
    for (QWidget *widget : widgets)
        row->addWidget(widget);
    row->addStretch();
    return row;
}

QAbstractButton *DetectionPage::tab(int index) const
{
    return m_tabGroup->button(index);
}

void DetectionPage::showTab(int index)
{
    const TabKind kind = m_tabKinds[index];
    tab(index)->setChecked(true);
    m_stack->setCurrentIndex(index);
    m_stack->setMinimumWidth(toolColumnWidth);
    // Equal minimum and maximum fix the stack at 100 pixels beside the canvas. A form tab lifts
    // the maximum so that it can fill the page.
    m_stack->setMaximumWidth(kind == FormTab ? QWIDGETSIZE_MAX : toolColumnWidth);
    // A canvas placed inside one of the stack's pages is shown and hidden along with that page, so
    // it is left alone here.
    if (!m_stack->isAncestorOf(m_canvas))
        m_canvas->setHidden(kind == FormTab);
    if (m_tip)
        m_tip->setHidden(kind != ZoneTab);
}

void DetectionPage::OnSwitchTabWidget(QAbstractButton *button)
{
    // The group returns -1 for a button it does not hold, which would be no valid index for
    // showTab().
    if (const int index = m_tabGroup->id(button); index >= 0)
        showTab(index);
}

// Does nothing on a page without a switch, as only addSwitch() creates shades. Raising puts the
// shade above widgets added to the covered area later.
void DetectionPage::updateShade()
{
    for (QWidget *shade : qAsConst(m_shades)) {
        shade->setGeometry(shade->parentWidget()->rect());
        shade->setHidden(isSwitchOn());
        shade->raise();
    }
}

bool DetectionPage::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        updateShade();
    // The resize is only observed, so the event still reaches the covered widget.
    return QWidget::eventFilter(watched, event);
}
