/*
 * Follows the page's requests to show or hide the window, and reports hiding as closing.
 */
#include "app/rights/WgtRequestAuth.h"

WgtRequestAuth::WgtRequestAuth(QWidget *parent) : WgtMiniBlinkPlus(parent)
{
    connect(this, &WgtMiniBlinkPlus::signalShowWindow, this, [this](bool isShown) {
        setVisible(isShown);
        if (!isShown)
            emit signalClose();
    });
}
