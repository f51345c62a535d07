#pragma once

#include <PlatformCompositor/ChildWindow.h>

#include <QWidget>

#include <optional>

// The place of the picture in a video window. The player draws into a native window which this widget keeps there.
// `host` is the widget that becomes native for it: an ancestor, and the same one for as many surfaces as possible.
class VideoSurface : public QWidget
{
    Q_OBJECT

public:
    VideoSurface(QWidget *parent, QWidget *host);

    WId playWindow() const { return m_window->id(); }

    // To be called whenever the parent moves too. What lies in `covers` stays visible above the picture.
    void place(const QRect &geometry, const QRegion &covers);

signals:
    void signalPlayWindowChange();

protected:
    void showEvent(QShowEvent *) override;
    void hideEvent(QHideEvent *) override { m_window->setVisible(false); }

private:
    void arrange();

    QWidget *const m_host;
    std::optional<compositor::ChildWindow> m_window;
    QRegion m_covers;
};
