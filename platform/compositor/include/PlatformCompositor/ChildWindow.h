#pragma once

#include <PlatformCompositor/Export.h>

#include <QPointer>
#include <QRegion>
#include <QWidget>

namespace compositor {

// A native window within a widget, into which somebody other than Qt draws. The pointer does not notice it.
//
// Qt does not know of it either, and that is the point: Qt waits several times for the X server whenever a native
// widget is created, shown or moved, which adds up to a frozen client when 64 of them change at once. Apart from its
// creation, this one never waits.
class PLATFORMCOMPOSITOR_API ChildWindow
{
public:
    // Lies below native widgets in `host`, which becomes native too. Hidden at first.
    explicit ChildWindow(QWidget *host);
    ~ChildWindow();
    ChildWindow(const ChildWindow &) = delete;
    ChildWindow &operator=(const ChildWindow &) = delete;

    // For other connections to the X server, which already knows the window.
    WId id() const { return m_id; }

    // False once the host has got another native window, with which this one has gone.
    bool isValid() const;

    // In the host's coordinates. Whatever widgets paint in `holes` stays visible.
    void place(const QRect &rect, const QRegion &holes);

    void setVisible(bool isVisible);

    // The parts of a top-level window that such windows cover, in global coordinates. Qt's pictures of it lack them.
    static QRegion areasWithin(const QWidget *window);

private:
    const QPointer<QWidget> m_host;
    const WId m_hostId;
    WId m_id;
    QRect m_rect;
    QRegion m_holes;
    bool m_isVisible = false;
};

} // namespace compositor
