#pragma once

#include <QCoreApplication>
#include <QPointer>
#include <QRect>

class QLabel;
struct EngineBinding;

// The client's table of the engine's functions.
const EngineBinding &webEngine();

// If the tokens of the page in such a window have been replaced since it was opened, this loads it again from the event
// loop. Returns whether it does.
bool reopenOutdatedPage(void *handle);

// Owns one window of the engine whose pages use the JavaScript bridge. It starts hidden, and reports a page that is
// ready through the bridge's signalLoadFinish. Without the engine it shows a notice. It must not outlive its host.
class WebWindow
{
    Q_DECLARE_TR_FUNCTIONS(WebWindow)

public:
    WebWindow(int type, QWidget *host, const QRect &geometry);
    ~WebWindow();
    Q_DISABLE_COPY(WebWindow)

    // Identifies the window in the bridge's signals.
    void *handle() const { return m_handle; }

    void load(const QString &url);
    QString url() const;
    void setVisible(bool isVisible);
    void setGeometry(const QRect &geometry);

private:
    void *m_handle;
    QPointer<QLabel> m_notice;
};
