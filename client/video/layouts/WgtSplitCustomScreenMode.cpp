/*
 * Fills a pop-up with one tile for each standard layout and each custom place. refreshSplitModes()
 * rebuilds the list from the split manager, and makeEntry() connects every tile to its action:
 * choosing an existing layout, or opening the editor for a free place. Custom layouts also get
 * buttons for editing and deleting. The pop-up keeps no layouts of its own and asks the split
 * manager each time.
 */
#include "WgtSplitCustomScreenMode.h"

#include "globals/GlobalObj.h"
#include "video/VideoManager.h"
#include "video/layouts/LayoutEditor.h"
#include "video/layouts/LayoutTile.h"
#include "video/layouts/ScreenSplitMgr.h"
#include "widgets/FormParts.h"
#include "widgets/frames/QvFramelessDialog.h"
#include "widgets/notices/CommonUi.h"

#include <QLabel>
#include <QPointer>
#include <QPushButton>

namespace {

// Passed to both the panel and its shadow, so that the two agree.
constexpr int shadowWidth = 8;

constexpr auto styles = R"(
#fm_Layouts { background: white; border: 1px solid #D9E0EB; border-radius: 6px; }
#lab_Heading { color: #7D8B99; font-size: 12px; padding-left: 4px; }
#pBtn_Edit, #pBtn_Delete { background: transparent; border: none; padding: 0; color: #26A5FF; font-size: 12px; }
#pBtn_Edit:hover { color: #0078D4; }
#pBtn_Delete { color: #7D8B99; }
#pBtn_Delete:hover { color: #F84714; })";

ScreenSplitMgr &splitManager()
{
    return *VideoManager::Instance()->getScreenSplitMgr();
}

} // namespace

WgtSplitCustomScreenMode::WgtSplitCustomScreenMode(QWidget *toolbar)
    : QWidget(toolbar, Qt::Popup | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint)
    , m_panel(form::panel(this, "fm_Layouts", shadowWidth))
{
    makeTranslucent(this);
    m_panel->setStyleSheet(styles);
    addFrameShadow(m_panel, shadowWidth);
    form::column(m_panel, 0, {12, 12, 12, 10});
    refreshSplitModes();
}

void WgtSplitCustomScreenMode::refreshSplitModes()
{
    // Takes all tiles and labels of the previous list with it; on the first call the pointer is
    // null, which delete permits.
    delete m_list;
    m_list = new QWidget(m_panel);
    auto *column = form::column(m_list, 6);
    const auto addGroup = [column](const QString &heading) {
        column->addWidget(form::named<QLabel>("lab_Heading", heading));
        auto *row = form::row(nullptr, 4);
        column->addLayout(row);
        column->setAlignment(row, Qt::AlignLeft);
        return row;
    };
    auto *standard = addGroup(tr("Standard layouts"));
    for (const StandardLayout &layout : GlobalObj::standardLayouts())
        standard->addLayout(makeEntry(layout.mode));
    column->addSpacing(4);
    auto *custom = addGroup(tr("Custom layouts"));
    // Covers free places too. For these the manager returns no layout, and the tile offers to
    // create one.
    for (int mode = SPLIT_SCREEN_CUSTOM_FIRST; mode <= SPLIT_SCREEN_CUSTOM_LAST; ++mode)
        custom->addLayout(makeEntry(mode));

    m_panel->layout()->addWidget(m_list);
    // Qt does not show a child by itself when it is added to a parent that is already visible.
    m_list->show();
    // The inner layout is activated before the outer one, so that adjustSize() works with the new
    // list's size and not the previous one.
    m_panel->layout()->activate();
    layout()->activate();
    adjustSize();
}

QLayout *WgtSplitCustomScreenMode::makeEntry(int mode)
{
    // Queued, since the action may rebuild the list that holds the button.
    const auto onClick = [this](QAbstractButton *button, auto action) {
        // Hiding is connected directly and runs within the click, so the pop-up is gone before the
        // queued action opens a dialog or a question.
        connect(button, &QAbstractButton::clicked, this, &QWidget::hide);
        connect(button, &QAbstractButton::clicked, this, action, Qt::QueuedConnection);
    };

    const auto layout = splitManager().layout(mode);
    auto *entry = form::column(nullptr, 2);
    auto *tile = new LayoutTile(layout, m_list);
    tile->setObjectName(QStringLiteral("pBtn_Layout%1").arg(mode));
    // Has no effect on the tile of a free place, which is not checkable.
    tile->setChecked(mode == splitManager().GetSplitMode());
    entry->addWidget(tile);
    if (layout)
        onClick(tile, [mode] { splitManager().chooseSplitMode(mode); });
    else
        onClick(tile, [this, mode] { edit(mode); });

    if (layout && mode >= SPLIT_SCREEN_CUSTOM_FIRST) {
        auto *editButton = form::named<QPushButton>("pBtn_Edit", tr("Edit"));
        auto *deleteButton = form::named<QPushButton>("pBtn_Delete", tr("Delete"));
        onClick(editButton, [this, mode] { edit(mode); });
        onClick(deleteButton, [this, mode] { remove(mode); });
        auto *actions = form::row(nullptr);
        for (QPushButton *button : {editButton, deleteButton}) {
            button->setCursor(Qt::PointingHandCursor);
            // Two halves of the 88 pixel tile, 44 each, keep the buttons as wide as the tile above
            // them.
            button->setFixedSize(tile->width() / 2, 20);
            actions->addWidget(button);
        }
        entry->addLayout(actions);
    }
    entry->addStretch();
    return entry;
}

QWidget *WgtSplitCustomScreenMode::ownerWindow() const
{
    // The pop-up is a window itself, so its own window() would return the pop-up, which is hidden
    // by the time a dialog needs an owner.
    return parentWidget() ? parentWidget()->window() : nullptr;
}

void WgtSplitCustomScreenMode::edit(int mode)
{
    // The starting point for a free place. The first custom mode is named "Layout 1", as its
    // offset 0 is raised by one.
    ScreenLayout fresh = ScreenLayout::grid(3, 3);
    fresh.mode = mode;
    fresh.name = tr("Layout %1").arg(mode - SPLIT_SCREEN_CUSTOM_FIRST + 1);

    auto *dialog = new QvFramelessDialog<LayoutEditor>(ownerWindow());
    // show() returns at once and nothing here keeps the pointer, so the dialog deletes itself when
    // closed.
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->content()->setScreenLayout(splitManager().layout(mode).value_or(fresh));
    dialog->setWindowModality(Qt::WindowModal); // alarms stay usable
    MoveToCenterOf(dialog, ownerWindow());
    dialog->show();
}

void WgtSplitCustomScreenMode::remove(int mode)
{
    // The owner may be destroyed while the question is open; the guarded pointer then becomes null
    // instead of dangling.
    const QPointer<QWidget> owner = ownerWindow();
    const QString question =
        tr("Delete the layout \"%1\"?").arg(splitManager().layout(mode).value_or(ScreenLayout()).name);
    if (ShowMessageBox(MessageWarning, tr("Delete layout"), question, owner) != MessageConfirmed)
        return;
    if (!splitManager().removeCustomLayout(mode))
        ShowToast(ToastError, tr("The layout could not be deleted"), owner);
}
