#pragma once

#include "app/titlebar/menus/TitleMenu.h"

// The menu of the village module. It opens on a click, and closes on a click elsewhere.
class Quorvale : public TitleMenu
{
    Q_OBJECT

public:
    enum Entry { Home, Management };

    explicit Quorvale(QWidget *parent = nullptr);

    // The optional entry is "tarrowbyScreen".
    void setMenuItemVisible(const QString &key, const bool &visible);

signals:
    void signalShowQuorvale(int wgtType);

protected:
    void focusOutEvent(QFocusEvent *event) override;
};
