#include "widgets/frames/RunWithLoading.h"

#include "core/QvCore.h"
#include "restmgr/tools/Background.h"
#include "widgets/frames/DlgModalBase.h"
#include "widgets/frames/InputBlocker.h"

#include <Fennick/WgtLoading.h>
#include <PlatformCompositor/Focus.h>

#include <QApplication>
#include <QCursor>
#include <QEventLoop>
#include <QFutureWatcher>
#include <QKeyEvent>
#include <QPointer>
#include <QTimer>
#include <QWindow>
#include <QtConcurrentRun>

#include <algorithm>
#include <chrono>

namespace {

// A box that appears and is gone at once only disturbs, and showing one that covers its owner takes longer than most
// tasks do.
constexpr std::chrono::milliseconds patience(200);

class DismissalBlocker : public QObject
{
public:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::Close) {
            event->ignore();
            return true;
        }
        return event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape;
    }
};

// A widget that the pointer entered while its window was blocked has not noticed. The server tells it when a modal
// window disappears from above it, but not about one that was never on the screen.
void noticePointer()
{
    QWindow *const window = QGuiApplication::topLevelAt(QCursor::pos());
    if (!window || QGuiApplication::mouseButtons() != Qt::NoButton)
        return;
    QMouseEvent move(QEvent::MouseMove, window->mapFromGlobal(QCursor::pos()), QCursor::pos(), Qt::NoButton,
                     Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(window, &move);
}

void prepare(Fennick::WgtLoading *box, const QString &text)
{
    box->setFixedSize(350, 100);
    box->SetTextInfo(text);
}

QPoint middleOf(const QWidget *parent, const QWidget *box)
{
    const QSize spare = parent->size() - box->size();
    return {spare.width() / 2, spare.height() / 2};
}

// Deletes `window` at the end. The event loop is not the window's own, as it has to outlast the window's parent.
void runBehind(QPointer<QDialog> window, QWidget *box, std::function<void()> task)
{
    DismissalBlocker blocker;
    window->installEventFilter(&blocker);
    box->installEventFilter(&blocker);
    QObject::connect(window, &QDialog::finished, window, &QWidget::show);

    QEventLoop loop;
    QFutureWatcher<void> watcher;
    QObject::connect(&watcher, &QFutureWatcher<void>::finished, &loop, &QEventLoop::quit);
    window->setModal(true);
    window->setAttribute(Qt::WA_DontShowOnScreen); // it blocks the other windows all the same
    window->setUpdatesEnabled(false);
    window->show();
    QTimer appearance;
    appearance.callOnTimeout(window, [&] {
        // Above a dialog that has opened meanwhile, it would block that, and could not go before that is closed.
        if (QApplication::activeModalWidget() != window)
            return;
        appearance.stop();
        window->hide();
        window->setAttribute(Qt::WA_DontShowOnScreen, false);
        window->setUpdatesEnabled(true);
        window->show();
    });
    appearance.start(patience);
    // The next user must not have to wait for what this one has asked for. The caller goes on to wait for its task.
    QObject::connect(QvCore::Instance(), &QvCore::signalLogout, window, [&] {
        appearance.stop();
        window->hide();
    });
    watcher.setFuture(QtConcurrent::run(std::move(task)));
    loop.exec(QEventLoop::DialogExec);

    // The loop also ends when the application quits.
    watcher.waitForFinished();
    const bool wasHidden = window && window->testAttribute(Qt::WA_DontShowOnScreen);
    delete window;
    if (wasHidden)
        noticePointer();
    compositor::repeatFocusNotice(); // a dialog that loads its content may just have opened
}

} // namespace

void RunWithModalLoading(const QString &text, QWidget *parent, std::function<void()> task)
{
    auto *dialog = new DlgModalBase<Fennick::WgtLoading>(parent);
    prepare(dialog->content(), text);
    runBehind(dialog, dialog->content(), std::move(task));
}

void RunTaskWithLoading(const QString &text, QWidget *parent, std::function<void()> task)
{
    if (parent) {
        const InputBlocker blocker(parent);
        return RunTaskInside(text, parent, std::move(task));
    }
    auto *box = new Fennick::WgtLoading;
    prepare(box, text);
    runBehind(box, box, std::move(task));
}

void RunTaskInside(const QString &text, QWidget *parent, std::function<void()> task)
{
    const LoadingSign sign(text, parent);
    waitForBackground(std::move(task));
}

LoadingSign::LoadingSign(const QString &text, QWidget *parent)
{
    if (parent->findChild<Fennick::WgtLoading *>({}, Qt::FindDirectChildrenOnly))
        return;
    auto *box = new Fennick::WgtLoading(parent);
    prepare(box, text);
    box->setWindowFlags(Qt::Widget);
    QTimer::singleShot(patience, box, [=] {
        constexpr int margin = 10;
        box->setFixedWidth(std::min(box->width(), parent->width() - 2 * margin));
        box->move(middleOf(parent, box));
        box->show();
        box->raise();
    });
    QObject::connect(QvCore::Instance(), &QvCore::signalLogout, box, [=] { delete box; });
    m_box = box;
}

LoadingSign::~LoadingSign()
{
    delete m_box;
}
