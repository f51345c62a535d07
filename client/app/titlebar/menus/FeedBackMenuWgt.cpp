/*
 * Builds a menu of two entries, feedback and logout, whose handlers hide the menu before they emit
 * the signal that asks for the action.
 */
#include "app/titlebar/menus/FeedBackMenuWgt.h"

FeedBackMenuWgt::FeedBackMenuWgt(QWidget *parent) : TitleMenu("FeedBackMenuWgt", parent)
{
    addEntry(
        0, "Feedback", tr("Feedback"), [this] { onFeedbackClicked(); }, Position::First, 10);
    addEntry(1, "AccountLogout", tr("Account Logout"), [this] { onAccountLogoutClicked(); });
}

void FeedBackMenuWgt::onFeedbackClicked()
{
    hide();
    emit signalShowFeedbackWgt();
}

void FeedBackMenuWgt::onAccountLogoutClicked()
{
    hide();
    emit signalLogout();
}
