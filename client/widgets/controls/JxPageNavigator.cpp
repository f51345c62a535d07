/*
 * Keeps nine fixed buttons and relabels them whenever the current page is set, rather than making
 * a button per page. Number clicks, ellipses, arrows and the page box all end in setCurrentPage(),
 * which takes its labels from buttonTexts(). It stores the page as given, so the handlers do the
 * range checks before they call it.
 */
#include "widgets/controls/JxPageNavigator.h"

#include "widgets/FormParts.h"

#include <QButtonGroup>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpressionValidator>
#include <QStyle>

namespace {

// The ids follow the order of the buttons and of the entries in buttonTexts(). The middle ones are
// 3 to 7, five in all.
enum ButtonId { FirstPage = 1, LeftEllipsis, FirstMiddle, RightEllipsis = 8, LastPage };
constexpr int middleButtons = RightEllipsis - FirstMiddle;

constexpr auto styles = R"(
QPushButton { border-radius:4px; border:1px solid #d9e0eb; background:white; color:#5e636b; font-size:12px; }
QPushButton[page=true] { min-width:24px; min-height:24px; padding-left:5px; padding-right:5px; }
QPushButton[page=true]:hover { color:#26A5FF; }
QPushButton[currentPage=true]:hover { color:white; }
QPushButton[currentPage=true] { background:#26A5FF; border:1px solid #26A5FF; color:white; }
#lineEdit { min-width:68px; max-width:68px; min-height:24px; max-height:24px; border:1px solid #d9e0eb; border-radius:4px; }
#pBtn_goto { border:0; background:transparent; color:#26A5FF; }
#pBtn_left, #pBtn_right { min-width:24px; max-width:24px; min-height:24px; max-height:24px; }
#pBtn_left { image:url(:/UICommon/Assert/Image/icon_sf.png); }
#pBtn_left:hover { image:url(:/UICommon/Assert/Image/icon_sf_press.png); }
#pBtn_right { image:url(:/UICommon/Assert/Image/icon_xf.png); }
#pBtn_right:hover { image:url(:/UICommon/Assert/Image/icon_xf_press.png); })";

} // namespace

JxPageNavigator::JxPageNavigator(QWidget *parent)
    : QWidget(parent), m_buttons(new QButtonGroup(this)), m_pageEdit(form::named<QLineEdit>("lineEdit"))
{
    setObjectName("JxPageNavigator");
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(styles);
    resize(958, 58);

    auto *centre = form::named<QWidget>("centerWgt");
    auto *pages = form::row(centre, 8);
    for (int id = FirstPage; id <= LastPage; ++id) {
        auto *button = new QPushButton(centre);
        button->setProperty("page", true);
        pages->addWidget(button);
        m_buttons->addButton(button, id);
    }

    m_pageEdit->setAlignment(Qt::AlignCenter);
    m_pageEdit->setPlaceholderText(tr("输入页码"));
    // Keeps out signs and leading zeros; on_pBtn_goto_clicked() checks the upper limit.
    m_pageEdit->setValidator(new QRegularExpressionValidator(QRegularExpression("[1-9][0-9]*"), this));

    auto *row = form::row(this, 8);
    row->addStretch();
    row->addWidget(form::named<QPushButton>("pBtn_left"));
    row->addWidget(centre);
    row->addWidget(form::named<QPushButton>("pBtn_right"));
    row->addSpacing(16);
    row->addWidget(m_pageEdit);
    row->addWidget(form::named<QPushButton>("pBtn_goto", tr("跳转")));
    row->addStretch();

    // Finds the on_..._clicked slots by object name. The buttons must already be children of this
    // widget, which adding them to the row made them, and renaming one cuts off its slot.
    QMetaObject::connectSlotsByName(this);
    connect(m_buttons, &QButtonGroup::idClicked, this, &JxPageNavigator::slot_didClickedBtn);
    setCurrentPage(1, false);
}

void JxPageNavigator::setMaxPage(int pageCount, int currentPage)
{
    // An empty list counts as one page, so button 1 remains.
    m_pageCount = std::max(pageCount, 1);
    setCurrentPage(currentPage, false);
}

void JxPageNavigator::setCurrentPage(int page, bool notify)
{
    // Worked out before both members are overwritten. Choosing the current page again stays silent
    // unless it had failed.
    const bool isAnnounced = notify && (page != m_currentPage || m_hasFailed);
    m_currentPage = page;
    m_hasFailed = false;

    int id = FirstPage;
    for (const QString &text : buttonTexts()) {
        QAbstractButton *button = m_buttons->button(id++);
        button->setText(text);
        button->setVisible(!text.isEmpty());
        button->setProperty("currentPage", text == QString::number(page) ? "true" : "");
        // Qt doesn't apply the currentPage rules again when a property changes, so the style has
        // to be polished.
        button->style()->polish(button);
    }
    m_pageEdit->clear();

    if (isAnnounced)
        emit signalpageNavigatorChanged(page);
}

void JxPageNavigator::setFailedPage(int page)
{
    setCurrentPage(page);
    // Must follow setCurrentPage(), which clears the flag.
    m_hasFailed = true;
}

QStringList JxPageNavigator::buttonTexts() const
{
    const bool many = m_pageCount > middleButtons;
    // The middle starts two pages before the current one, held between 2 and the count less five.
    // Of 20 pages, page 1 shows 2 to 6, page 10 shows 8 to 12 and page 20 shows 15 to 19.
    const int first = many ? std::max(2, std::min(m_currentPage - 2, m_pageCount - middleButtons)) : 1;
    const int last = many ? m_pageCount - 1 : m_pageCount;

    QStringList texts{many ? "1" : "", many && m_currentPage > 4 ? "..." : ""};
    for (int i = 0; i < middleButtons; ++i)
        texts << (i <= last - first ? QString::number(first + i) : "");
    texts << (many && m_currentPage < m_pageCount - 3 ? "..." : "") << (many ? QString::number(m_pageCount) : "");
    return texts;
}

void JxPageNavigator::slot_didClickedBtn(int index)
{
    // An ellipsis moves five pages but stops at either end: from page 5, the left one leads to 1.
    // The other buttons carry their page number as text.
    if (index == LeftEllipsis || index == RightEllipsis)
        setCurrentPage(qBound(1, m_currentPage + (index == LeftEllipsis ? -5 : 5), m_pageCount), true);
    else
        setCurrentPage(m_buttons->button(index)->text().toInt(), true);
}

void JxPageNavigator::on_pBtn_goto_clicked()
{
    // An empty box or a number too large for an int gives 0, which the range test rejects.
    const int page = m_pageEdit->text().toInt();
    if (page >= 1 && page <= m_pageCount)
        setCurrentPage(page, true);
}

void JxPageNavigator::on_pBtn_right_clicked()
{
    // On the last page this passes the current page again, which is announced only if it had
    // failed to load.
    setCurrentPage(m_currentPage < m_pageCount ? m_currentPage + 1 : m_currentPage, true);
}

void JxPageNavigator::on_pBtn_left_clicked()
{
    setCurrentPage(m_currentPage > 1 ? m_currentPage - 1 : m_currentPage, true);
}
