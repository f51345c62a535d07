#pragma once

#include "pages/web/WebWindow.h"

#include <QWidget>

#include <optional>

class QTimer;

// The base of a dialog whose content is a page that uses the JavaScript bridge. It closes when the page asks for that,
// or does not load in time.
class WgtMiniBlink : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    // The page fills `host`, or this widget if that is null.
    void InitWebWindow(QWidget *host);
    void ConnectSignals();
    void loadUrl(const QString &url);

public slots:
    void CloseWidget();

signals:
    void signalClose();

protected:
    static constexpr int loadTimeoutMs = 20000;

    bool eventFilter(QObject *watched, QEvent *event) override;
    void hideEvent(QHideEvent *event) override;

    QTimer *m_pTimer = nullptr;
    QWidget *m_pHost = nullptr;

private:
    void onCloseRequested(void *view);
    void onPageReady(void *view);
    void onLoadTimeout();

    std::optional<WebWindow> m_window;
};
