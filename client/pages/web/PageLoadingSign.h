#pragma once

#include "widgets/frames/RunWithLoading.h"

#include <QObject>
#include <QTimer>

#include <optional>

namespace webview {
class View;
}

// Says inside a widget that its page loads, until that has something to show: a complete page can still be blank, while
// its scripts wait for their data.
class PageLoadingSign : public QObject
{
public:
    explicit PageLoadingSign(QWidget *host);

    void watch(const webview::View *view);
    void setWanted(bool isWanted); // until the next call

protected:
    bool eventFilter(QObject *host, QEvent *event) override;

private:
    void update();
    void end();

    QWidget *const m_host;
    std::optional<LoadingSign> m_sign;
    QTimer m_blankTimer;
    bool m_isWanted = true;
    bool m_isLoading = false;
    bool m_isBlank = false;
};
