#pragma once

#include "pages/web/WgtMiniBlinkPlus.h"

// Shows the web page on which the operator applies for the right to watch video. Nothing opens it: that page takes the
// place of the video wall (Orvane::slotLoadAuth).
class WgtRequestAuth : public WgtMiniBlinkPlus
{
    Q_OBJECT

public:
    explicit WgtRequestAuth(QWidget *parent = nullptr);

signals:
    void signalClose(); // closed, or hidden by its page

protected:
    void closeEvent(QCloseEvent *) override { emit signalClose(); }
};
