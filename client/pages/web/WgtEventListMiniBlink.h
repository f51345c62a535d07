#pragma once

#include "pages/web/WgtMiniBlink.h"
#include "restmgr/RequestGuard.h"

#include <string>

class QLabel;

// The panel with a device's event list, which is a web page.
class WgtEventListMiniBlink : public WgtMiniBlink
{
    Q_OBJECT

public:
    enum Mode { AlarmList = 0, MessageList = 1 };

    explicit WgtEventListMiniBlink(QWidget *parent = nullptr);

    void ResizeToParent();

    // Returns when the page has loaded, has failed to, or the panel is closed.
    void ShowEventListWidget(std::string deviceId, std::string token, int unused, QString deviceName, QString shareId,
                             int mode);

private:
    QWidget *wgtTitle;
    QLabel *labTitle;
    RequestSeries m_openings;
};
