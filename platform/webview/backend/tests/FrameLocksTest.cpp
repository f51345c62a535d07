#include <PlatformWebView/Engine.h>

#include <QEventLoop>
#include <QMutex>
#include <QQuickItem>
#include <QQuickWidget>
#include <QQuickWindow>
#include <QTimer>
#include <QWebEngineView>

#include <gtest/gtest.h>

#include <cstring>

#include <dlfcn.h>
#include <pthread.h>
#include <unistd.h>

namespace {

bool isCompositorThread()
{
    char name[16] = {};
    pthread_getname_np(pthread_self(), name, sizeof name);
    return strncmp(name, "VizCompositor", strlen("VizCompositor")) == 0;
}

} // namespace

// The engine calls this one, which makes its compositor as slow as on a busy machine.
void QMutex::lock() QT_MUTEX_LOCK_NOEXCEPT
{
    static const auto original = reinterpret_cast<void (*)(QMutex *)>(dlsym(RTLD_NEXT, "_ZN6QMutex4lockEv"));
    static thread_local const bool isSlow = isCompositorThread();
    if (isSlow)
        usleep(1000);
    original(this);
}

TEST(FrameLocks, LetThePageBePaintedWhenItsNextFrameIsReady)
{
    alarm(60); // ends the test if it stands still

    webview::startEngine();
    QWebEngineView view;
    view.setHtml("<body><script>"
                 "let frames = 0;"
                 "function draw() {"
                 "    document.body.textContent = ++frames;"
                 "    if (frames == 100) document.title = 'done';"
                 "    requestAnimationFrame(draw);"
                 "}"
                 "draw()</script>");
    view.show();

    QTimer painting;
    QObject::connect(&painting, &QTimer::timeout, [&view] {
        for (auto *widget : view.findChildren<QQuickWidget *>()) {
            for (QQuickItem *item : widget->quickWindow()->contentItem()->childItems())
                item->update();
            widget->grabFramebuffer();
        }
    });
    painting.start(0);
    QEventLoop loop;
    QObject::connect(&view, &QWebEngineView::titleChanged, [&](const QString &title) {
        if (title == "done")
            loop.quit();
    });
    loop.exec();
}
