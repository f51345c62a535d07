/*
 * Runs a small frameless window with two pages, one with the feedback and close buttons and one
 * with a closing animation. The close button starts the animation, and its last frame hides the
 * window and stores the choice for the user. Signing out also hides the window but stores nothing.
 * The stored state is read at construction, and loadUserState() must run again after another
 * sign-in.
 */
#include "app/mainwindow/notices/WgtFeedBackNavigation.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

#include <Pennock/Pennock.h>

#include <QLabel>
#include <QMovie>
#include <QPushButton>
#include <QStackedWidget>

namespace {

// The values are indexes into m_pages, so the constructor must add the pages in this order.
enum Page { ClosingPage, FeedbackPage };

constexpr QRect animationArea(10, 0, 117, 200);
constexpr QRect feedbackArea(34, 70, 69, 61);
constexpr QRect closeArea(100, 50, 24, 24);

constexpr auto styles = R"(
#m_btnFeedBack { border-image: url(:/Orvane/Assets/Image/Common/ico_feedback_navigation.png); }
#m_btnClose { border-image: url(:/Orvane/Assets/Image/Common/ico_feedback_navigation_close.png); })";

} // namespace

WgtFeedBackNavigation::WgtFeedBackNavigation(QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus)
    , m_pages(form::named<QStackedWidget>("stackedWidget"))
    , m_closingAnimation(new QMovie(":/Orvane/Assets/Image/Common/ico_feedback_close.gif", {}, this))
{
    setObjectName("WgtFeedBackNavigation");
    setFixedSize(137, 200);
    makeTranslucent(this);
    setStyleSheet(styles);
    form::column(this)->addWidget(m_pages);

    m_pages->addWidget(form::named<QWidget>("m_pageClose"));
    auto *animation = form::named<QLabel>("m_LabelCloseGif", m_pages->widget(ClosingPage));
    animation->setGeometry(animationArea);
    animation->setMovie(m_closingAnimation);

    m_pages->addWidget(form::named<QWidget>("m_pageFeedBack"));
    auto *feedback = form::named<QPushButton>("m_btnFeedBack", m_pages->widget(FeedbackPage));
    feedback->setGeometry(feedbackArea);
    feedback->setToolTip(tr("Feedback"));
    auto *close = form::named<QPushButton>("m_btnClose", m_pages->widget(FeedbackPage));
    close->setGeometry(closeArea);
    close->setIcon(QIcon(":/Orvane/Assets/Image/ico_close.png"));

    connect(feedback, &QPushButton::clicked, this, &WgtFeedBackNavigation::signalShowFeedbackWgt);
    connect(close, &QPushButton::clicked, this, &WgtFeedBackNavigation::playClosingAnimation);
    connect(m_closingAnimation, &QMovie::frameChanged, this, &WgtFeedBackNavigation::onFrameChanged);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, [this] {
        // From here until the next loadUserState(), getShowState() returns false, which marks the
        // last user's choice as out of date.
        m_isStateRead = false;
        dismiss();
    });
    dismiss();
    loadUserState();
}

void WgtFeedBackNavigation::loadUserState()
{
    m_userId = QvDataCore::Instance()->getUserId();
    // Reset before the query, so that one that fails without writing the flag does not leave the
    // previous user's choice in place.
    m_isClosed = false;
    m_isStateRead = Pennock::Instance()->QueryFeedBackNavigationStatus(m_isClosed, m_userId);
}

bool WgtFeedBackNavigation::getShowState(bool &isClosed) const
{
    isClosed = m_isClosed;
    return m_isStateRead;
}

void WgtFeedBackNavigation::playClosingAnimation()
{
    // The mask covers only the two buttons and would cut off most of the animation, which is 117
    // by 200 pixels.
    clearMask();
    m_pages->setCurrentIndex(ClosingPage);
    m_closingAnimation->start();
}

void WgtFeedBackNavigation::onFrameChanged(int frame)
{
    // Frames count from 0, so of 20 frames the last is number 19. Stopping there keeps the movie
    // from starting over. If a logout stops it earlier, this point is not reached and the choice
    // is not stored.
    if (frame != m_closingAnimation->frameCount() - 1)
        return;
    dismiss();
    Pennock::Instance()->UpdateFeedBackNavigationStatus(true, m_userId);
    m_isClosed = true;
}

void WgtFeedBackNavigation::dismiss()
{
    m_closingAnimation->stop();
    hide();
    m_pages->setCurrentIndex(FeedbackPage);
    // The transparent rest lies over the title bar, and would swallow clicks on its buttons.
    setMask(QRegion(feedbackArea) + closeArea);
}
