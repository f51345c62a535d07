/*
 * Shows one of three pages that tell why no video can be watched: no permission, a permission
 * whose time has not come, or a certification under review. The owner picks the page with
 * setCurrentIndex(), which also fills in its variable text. The buttons do not change the page
 * themselves: one emits a signal to open the application, the other fetches the permissions and
 * then signals that they may have changed, so that the owner can choose again.
 */
#include "app/rights/WgtAuthority.h"

#include "records/JxPermissionsManager.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "widgets/FormParts.h"

#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>

namespace {

constexpr auto styles = R"(
WgtAuthority { background: rgb(62, 62, 62); }
QLabel { color: white; font-size: 14px; }
QLabel#label_icon_3 { border-image: url(:/Orvane/Assets/Image/img_No_priv.png); }
QLabel#label_waitting, QLabel#label_incheck { border-image: url(:/Orvane/Assets/Image/img_Watting_available.png); }
QPushButton {
    background: #26A5FF;
    border: none; border-radius: 10px; color: white; font-size: 14px; padding: 6px 24px;
}
QPushButton#pBtn_refresh { border-radius: 5px; })";

QPushButton *addButton(QVBoxLayout *column, const char *name, const QString &text)
{
    auto *button = form::named<QPushButton>(name, text);
    button->setMinimumSize(140, 40);
    // The alignment keeps the button at its own width; without it the layout would stretch it
    // across the page.
    column->addWidget(button, 0, Qt::AlignHCenter);
    return button;
}

} // namespace

WgtAuthority::WgtAuthority(QWidget *parent)
    : QWidget(parent)
    , m_states(form::named<QStackedWidget>("stackedWidget"))
    , m_validTime(form::named<QLabel>("label_validTime"))
    , m_reviewText(form::named<QLabel>("label_7"))
{
    setObjectName("WgtAuthority");
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(styles);
    form::column(this)->addWidget(m_states);

    // The three calls of addState() must keep the order of the enum State, whose values serve as
    // page indexes.
    QVBoxLayout *column = addState("video_nopri", "label_icon_3");
    connect(addButton(column, "pushButton_3", tr("申请视频查看权限")), &QPushButton::clicked, this,
            &WgtAuthority::apply);

    column = addState("branch_wait", "label_waitting");
    auto *time = form::row(nullptr, 4);
    time->setAlignment(Qt::AlignCenter);
    time->addWidget(form::named<QLabel>("label_4", tr("查看时间：")));
    time->addWidget(m_validTime);
    // Shows the time exactly as it was received, even if it contains characters that look like
    // markup.
    m_validTime->setTextFormat(Qt::PlainText);
    column->addLayout(time);
    column->addWidget(form::named<QLabel>("label_6", tr("未到达权限申请时间")), 0, Qt::AlignHCenter);

    column = addState("branch_incheck", "label_incheck");
    m_reviewText->setWordWrap(true);
    m_reviewText->setAlignment(Qt::AlignCenter);
    m_reviewText->setMinimumWidth(500);
    column->addWidget(m_reviewText);
    connect(addButton(column, "pBtn_refresh", tr("刷新")), &QPushButton::clicked, this, &WgtAuthority::refresh);

    // Sets the page and text for the time before the owner's first call.
    setCurrentIndex(UnderReview, tr("您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解"));
}

QVBoxLayout *WgtAuthority::addState(const char *name, const char *iconName)
{
    auto *page = form::named<QWidget>(name);
    m_states->addWidget(page);
    auto *column = form::column(page, 29);
    column->setAlignment(Qt::AlignCenter);
    auto *icon = form::named<QLabel>(iconName);
    icon->setFixedSize(140, 140);
    column->addWidget(icon, 0, Qt::AlignHCenter);
    return column;
}

// The valid time is read at each call, so a changed one appears only after another call with
// NotValidYet. For UnderReview, leaving out `strText` empties the explanation.
void WgtAuthority::setCurrentIndex(int index, QString strText)
{
    m_states->setCurrentIndex(index);
    if (index == NotValidYet)
        m_validTime->setText(JxPermissionsManager::Instance()->videoValidTime);
    else if (index == UnderReview)
        m_reviewText->setText(strText);
}

void WgtAuthority::apply()
{
    emit signalLoadAuth(JxPermissionsManager::Instance()->GetRoleType() == JxPermissionsManager::Admin_Video ? 1 : 0);
}

void WgtAuthority::refresh()
{
    // Created before the request, so that it can tell afterwards whether the answer is still
    // wanted. The signal does not depend on the outcome of the fetch, which is not examined here.
    const RequestGuard guard(this);
    BmsNetClient::fetchAllAvailablePrivs();
    if (guard.isWanted())
        emit signalAuthorityChanged();
}
