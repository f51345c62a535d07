/*
 * Builds the widget tree of the alarm list: a title row, a row of search criteria, the list or a
 * text in its place, and a bottom row for paging and the dialog buttons. The constructor's
 * initializer list creates the widgets with their object names, then its body sizes them and puts
 * them into rows, which join the page at the end. The object names tie the widgets to the style
 * sheet, so a name changed in one must be changed in the other. Nothing is connected here; the
 * code that owns the form has to do that.
 */
#include "AlarmListForm.h"

#include "pages/alarms/list/DateTimeField.h"
#include "pages/alarms/list/WgtAlarmList.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QRegularExpressionValidator>
#include <QStackedWidget>

namespace {

// Selectors with # match object names, including those handed to the two date fields for their
// inner line edits and clear buttons. DateTimeField is matched by class, so that rule covers both
// fields.
const char styleSheet[] = R"(
#m_pWgtEventList { background: white; border-radius: 5px; }
#labTitle { color: #36414D; font-size: 20px; font-weight: 600; }
#pBtnClose, #clear, #clear_2, #pBtn_goto, #pBtn_more { background: transparent; border: none; padding: 0; }
#pBtnClose { image: url(:/Button/Assets/Image/Button/icon_close.png); }
#clear, #clear_2 { image: url(:/Orvane/Assets/Image/close.png); }
DateTimeField { background: white; border: 1px solid rgb(226, 226, 226); border-radius: 2px; }
DateTimeField:hover { border-color: rgb(125, 125, 125); }
#beginDateLineEdit, #endDateLineEdit { background: transparent; border: none; padding-left: 4px; }
#line { background: #ADB9C7; }
#search, #pBtnBatchDownload, #pBtnConfirm {
    background: #26A5FF;
    border: none; border-radius: 4px; color: white; font-size: 12px; padding: 0 10px;
}
#search:hover, #pBtnBatchDownload:hover { background: #52B8FF; }
#pBtnConfirm { font-size: 14px; font-weight: bold; }
#pBtnCancel { background: white; border: 1px solid #e3e3e3; border-radius: 4px; color: rgb(0, 170, 255); padding: 0 10px; }
#listView { background: white; border: none; }
#label, #pageNum { color: #7D8B99; }
#upPage, #nextPage { background: white; border: 1px solid #e3e3e3; border-radius: 5px; padding: 0; }
#upPage { image: url(:/UICommon/Assert/Image/icon_sf.png); }
#upPage:hover { image: url(:/UICommon/Assert/Image/icon_sf_press.png); }
#nextPage { image: url(:/UICommon/Assert/Image/icon_xf.png); }
#nextPage:hover { image: url(:/UICommon/Assert/Image/icon_xf_press.png); }
#inputPageNum { border: 1px solid #d9e0eb; border-radius: 4px; padding: 0 2px; }
#pBtn_goto, #pBtn_more { color: #26A5FF; }
#pBtn_goto:hover, #pBtn_more:hover { color: #7f7f7f; }
#pBtn_more:disabled { color: #ADB9C7; }
)";

// Button has to derive from QPushButton; the parameter lets the close button be of its own class
// while the form holds it as a plain one. Without a focus policy, a click leaves the keyboard
// focus where it was.
template <class Button = QPushButton>
QPushButton *iconButton(const char *name, int size)
{
    auto *button = form::named<Button>(name);
    button->setFixedSize(size, size);
    button->setFocusPolicy(Qt::NoFocus);
    return button;
}

// The size policy holds the button at its size hint, but never below the minimum, so a longer
// translation widens the button instead of being cut off.
QPushButton *textButton(const char *name, const QString &text, QSize minimumSize)
{
    auto *button = form::named<QPushButton>(name, text);
    button->setMinimumSize(minimumSize);
    button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    button->setCursor(Qt::PointingHandCursor);
    return button;
}

} // namespace

// The texts are translated in the context of WgtAlarmList, so translations for them are looked up
// under that class and not under this one.
AlarmListForm::AlarmListForm(QWidget *page)
    : labTitle(form::named<QLabel>("labTitle", WgtAlarmList::tr("告警列表")))
    , pBtnClose(iconButton<CloseButton>("pBtnClose", 20))
    , comboBox(form::named<QComboBox>("comboBox"))
    , wgtBeginDate(form::named<DateTimeField>("wgtBeginDate", "beginDateLineEdit", "clear",
                                              WgtAlarmList::tr("begin date time.")))
    , wgtEndDate(
          form::named<DateTimeField>("wgtEndDate", "endDateLineEdit", "clear_2", WgtAlarmList::tr("end date time.")))
    , search(textButton("search", WgtAlarmList::tr("搜索"), {100, 30}))
    , pBtnBatchDownload(textButton("pBtnBatchDownload", WgtAlarmList::tr("批量下载"), {100, 30}))
    , stackedWidget(form::named<QStackedWidget>("stackedWidget"))
    , listView(form::named<QListView>("listView"))
    , label(form::named<QLabel>("label"))
    , pager(form::named<QWidget>("pager"))
    , upPage(iconButton("upPage", 25))
    , nextPage(iconButton("nextPage", 25))
    , pageNum(form::named<QLabel>("pageNum"))
    , inputPageNum(form::named<QLineEdit>("inputPageNum"))
    , pBtn_goto(textButton("pBtn_goto", WgtAlarmList::tr("跳转"), {36, 28}))
    , pBtn_more(textButton("pBtn_more", WgtAlarmList::tr("更多"), {36, 28}))
    , pBtnCancel(textButton("pBtnCancel", WgtAlarmList::tr("取消"), {56, 28}))
    , pBtnConfirm(textButton("pBtnConfirm", WgtAlarmList::tr("确定"), {56, 28}))
{
    page->resize(954, 718);
    page->setStyleSheet(styleSheet);

    // The title has the only stretch in its row, which pushes the close button to the right edge.
    auto *title = form::row(nullptr, 6, {10, 10, 10, 20});
    title->addWidget(labTitle, 1);
    title->addWidget(pBtnClose);

    comboBox->setMinimumSize(170, 30);
    // The combo box takes ownership of this view.
    comboBox->setView(new QListView);
    // The dash between the two dates is a frame of 5 by 1 pixels, coloured by the #line rule.
    auto *dash = form::named<QFrame>("line");
    dash->setFixedSize(5, 1);
    auto *criteria = form::row(nullptr, 6, {25, 0, 20, 16});
    // The element type is spelled out because the pointers are of different classes, from which no
    // common type can be deduced.
    for (QWidget *widget : std::initializer_list<QWidget *>{comboBox, wgtBeginDate, dash, wgtEndDate, search})
        criteria->addWidget(widget);
    criteria->addStretch();
    criteria->addWidget(pBtnBatchDownload);

    // Mouse events of an item view go to its viewport. Without tracking, moves would arrive only
    // while a button is held down.
    listView->viewport()->setMouseTracking(true);
    listView->setSelectionMode(QAbstractItemView::NoSelection);
    // Scrolling by item, the usual mode of a list view, would jump by a whole card at each step.
    listView->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    listView->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn); // so that the cards keep their width
    listView->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    label->setAlignment(Qt::AlignCenter);
    // The list is added first and so is the page shown at the start; the label is at index 1.
    stackedWidget->addWidget(listView);
    stackedWidget->addWidget(label);
    auto *list = form::row(nullptr, 0, {15, 0, 10, 0});
    list->addWidget(stackedWidget);

    inputPageNum->setFixedSize(70, 26);
    inputPageNum->setPlaceholderText(WgtAlarmList::tr("输入页码"));
    // The whole text has to match, so "0" and "07" cannot be typed while "70" can. There is no
    // upper limit: whoever reads the number has to compare it with the page count.
    inputPageNum->setValidator(new QRegularExpressionValidator(QRegularExpression("[1-9][0-9]*"), inputPageNum));
    // The pager keeps to its size hint, so the stretches on both sides of it in the bottom row can
    // centre it in the space left of the buttons.
    pager->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    auto *paging = form::row(pager, 8);
    for (QWidget *widget :
         std::initializer_list<QWidget *>{upPage, pageNum, nextPage, inputPageNum, pBtn_goto, pBtn_more})
        paging->addWidget(widget);
    auto *bottom = form::row(nullptr, 8, {20, 10, 20, 4});
    bottom->addStretch();
    bottom->addWidget(pager);
    bottom->addStretch();
    bottom->addWidget(pBtnCancel);
    bottom->addWidget(pBtnConfirm);

    // The rows made with a null parent get one only here: adding them to the panel's layout also
    // makes their widgets children of the panel. A row left out would leave its widgets without a
    // parent. The list row alone has a stretch and takes the spare height.
    auto *rows = form::column(form::panel(page, "m_pWgtEventList"), 0, {10, 10, 10, 10});
    rows->addLayout(title);
    rows->addLayout(criteria);
    rows->addLayout(list, 1);
    rows->addLayout(bottom);
}
