#include "widgets/frames/RunWithLoading.h"

#include "widgets/frames/DlgModalBase.h"

#include <Fennick/WgtLoading.h>

#include <QEventLoop>
#include <QFutureWatcher>
#include <QKeyEvent>
#include <QPointer>
#include <QtConcurrentRun>

namespace {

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

void prepare(Fennick::WgtLoading *box, const QString &text)
{
    box->setFixedSize(350, 100);
    box->SetTextInfo(text);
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
    window->show();
    watcher.setFuture(QtConcurrent::run(std::move(task)));
    loop.exec(QEventLoop::DialogExec);

    // The loop also ends when the application quits.
    watcher.waitForFinished();
    delete window;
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
    auto *box = new Fennick::WgtLoading(parent);
    prepare(box, text);
    if (parent) {
        const QSize spare = parent->size() - box->size();
        box->move(parent->mapToGlobal({spare.width() / 2, spare.height() / 2}));
    }
    runBehind(box, box, std::move(task));
}
