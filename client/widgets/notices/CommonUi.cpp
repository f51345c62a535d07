/*
 * Opens tips, toasts, message boxes and the waiting dialog, and computes where windows and
 * overlays go. Tips and message boxes run their own event loop, so their functions return only
 * when they are closed, while ShowToast() leaves a toast behind that deletes itself on closing.
 * Tips, toasts and message boxes pass through keepInFront(), which ties them to the window in
 * front without changing their parent. The waiting dialog is shared through one global pointer, by
 * which HideDlgWaiting() reaches it.
 */
#include "widgets/notices/CommonUi.h"

#include "widgets/frames/InputBlocker.h"
#include "widgets/frames/QvFramelessDialog.h"
#include "widgets/notices/JxToastDlg.h"
#include "widgets/notices/QvDlgWaiting.h"
#include "widgets/notices/QvMessageBox.h"
#include "widgets/notices/QvTip.h"

#include <QApplication>
#include <QDesktopWidget>
#include <QPointer>
#include <QScreen>
#include <QWindow>

#include <algorithm>
#include <optional>

// The modal windows here live on the heap, behind a QPointer: their parent may be destroyed while they run.

namespace {

QPointer<QvDlgWaiting> currentWaitingDialog;

// Follows the parents across window borders, so a dialog of a dialog also belongs to the first
// owner, and a window belongs to itself.
bool belongsTo(const QWidget *window, const QWidget *owner)
{
    while (window && window != owner)
        window = window->parentWidget();
    return window;
}

// The dialog that blocks the others, or else the window in use if it is one of `parent`'s, or `parent` is null.
QWidget *windowInFront(const QWidget *parent)
{
    // A modal dialog with WA_DontShowOnScreen blocks input but cannot be seen, so it is no use as
    // the window to lie above.
    QWidget *const dialog = QApplication::activeModalWidget();
    if (dialog && !dialog->testAttribute(Qt::WA_DontShowOnScreen))
        return dialog;
    QWidget *const active = QApplication::activeWindow();
    // One that has just been closed counts as active until the desktop chooses another.
    if (!active || !active->isVisible())
        return nullptr;
    return !parent || belongsTo(active, parent->window()) ? active : nullptr;
}

// The desktop may put a notice behind a dialog that lies above the notice's parent. It can't become a child of that
// dialog, with which it would be deleted.
void keepInFront(QWidget *notice)
{
    const QWidget *const front = windowInFront(notice->parentWidget());
    if (!front || !front->windowHandle())
        return;
    notice->winId(); // creates the window
    notice->windowHandle()->setTransientParent(front->windowHandle());
}

void showTip(QvTip::Type type, const QString &text, QWidget *parent)
{
    const QPointer<QvTip> tip = new QvTip(type, text, 1500, parent);
    keepInFront(tip);
    tip->exec();
    delete tip;
}

} // namespace

void ShowSuccessTip(const QString &text, QWidget *parent)
{
    showTip(QvTip::Success, text, parent);
}

void ShowErrorTip(const QString &text, QWidget *parent)
{
    showTip(QvTip::Error, text, parent);
}

void ShowToast(int type, QString text, QWidget *parent, int seconds)
{
    QList<JxToastDlg *> others;
    for (QWidget *window : QApplication::topLevelWidgets()) {
        auto *other = qobject_cast<JxToastDlg *>(window);
        if (!other || !other->isVisible())
            continue;
        // A repeated message replaces its earlier toast instead of piling up. The same text under
        // another parent counts as a different toast and stays.
        if (other->text() == text && other->parent() == parent)
            other->close();
        else
            others << other;
    }

    // Without a parent and without a window in front this is null, and MoveToCenterOf() then
    // leaves the toast where it is.
    QWidget *const anchor = parent ? parent : windowInFront(nullptr);
    auto *toast = new JxToastDlg(parent);
    toast->setAttribute(Qt::WA_DeleteOnClose);
    keepInFront(toast);
    toast->setInfo(type, text, seconds);
    MoveToCenterOf(toast, anchor);
    // Below those that say something else.
    std::sort(others.begin(), others.end(), [](auto *left, auto *right) { return left->y() < right->y(); });
    // One pass is enough because the others are sorted from top to bottom. With toasts at y = 100
    // and y = 140, each 40 high, a new one at 100 moves to 140, meets the second and ends at 180.
    for (const JxToastDlg *other : others) {
        const QRect above = other->geometry();
        if (toast->geometry().intersects(above))
            toast->move(above.x() + (above.width() - toast->width()) / 2, above.bottom() + 1);
    }
}

int ShowMessageBox(int type, const QString &title, const QString &text, QWidget *parent, bool showCancel,
                   bool showConfirm, Qt::TextFormat format)
{
    using Dialog = QvFramelessDialog<QvMessageBox>;
    const QPointer<Dialog> dialog = new Dialog(parent);
    dialog->setWindowTitle(title);
    dialog->content()->setTextFormat(format);
    dialog->content()->setInfo(type, title, text, showCancel, showConfirm);
    dialog->setResizable(false);
    dialog->setFixedSize(dialog->content()->maximumSize() + 2 * QSize(Dialog::shadowWidth, Dialog::shadowWidth));
    // The size has to be fixed before this, since both functions derive the position from it.
    parent ? MoveToCenterOf(dialog, parent) : MoveToDesktopCenter(dialog);
    keepInFront(dialog);
    dialog->exec();

    // The pointer is null if the parent was destroyed during exec(); that counts as cancelled.
    const int result = dialog ? dialog->content()->result() : MessageCancelled;
    delete dialog;
    return result;
}

void ShowDlgWaiting(const QString &text, int timeoutMs, QWidget *anchor)
{
    // There is one waiting dialog at a time. Deleting it also clears the local pointer of the call
    // that created it, so that call does not delete it again.
    delete currentWaitingDialog;
    // A later call may replace the global pointer while this one waits, so the local one decides
    // what is deleted at the end.
    const QPointer<QvDlgWaiting> dialog = new QvDlgWaiting(text, timeoutMs, anchor);
    currentWaitingDialog = dialog;
    std::optional<InputBlocker> blocker;
    if (anchor) {
        blocker.emplace(anchor);
        // As a plain child widget the dialog is placed in the anchor's own coordinates, unlike the
        // windows that MoveToCenterOf() places on the screen.
        dialog->setParent(anchor, Qt::Widget);
        const QSize spare = anchor->size() - dialog->size();
        dialog->move(spare.width() / 2, spare.height() / 2);
    }
    dialog->startWaiting();
    delete dialog;
}

// Only ends the waiting; ShowDlgWaiting() deletes the dialog after startWaiting() has returned.
// Does nothing when there is no dialog.
void HideDlgWaiting()
{
    if (currentWaitingDialog)
        currentWaitingDialog->stopWaiting();
}

void MoveToCenterOf(QWidget *widget, QWidget *anchor)
{
    if (!widget || !anchor)
        return;
    // A widget of 300 by 200 on an anchor of 800 by 600 is placed 250 to the right and 200 down.
    // One that is 900 wide starts 10 pixels inside the left edge, not 50 outside it; the height
    // has no such limit.
    const QSize spare = anchor->size() - widget->size();
    widget->move(anchor->mapToGlobal({std::max(spare.width() / 2, 10), spare.height() / 2}));
}

void MoveToDesktopCenter(QWidget *window)
{
    const QWidget *neighbour = window->parentWidget() ? window->parentWidget() : QApplication::activeWindow();
    const QScreen *screen = neighbour ? neighbour->screen() : QApplication::primaryScreen();
    window->move(screen->geometry().center() - window->rect().center());
}

QSize sizeToCover(const QWidget *target)
{
    // The bool counts as 0 or 1: a target that fills a screen of 1920 by 1080 gives 1920 by 1079,
    // any other keeps its size.
    const bool fillsScreen = target->size() == target->screen()->size();
    return {target->width(), target->height() - fillsScreen};
}

void ShowOverlayOn(QWidget *overlay, QWidget *target)
{
    if (!overlay)
        return;
    if (target) {
        overlay->move(target->mapToGlobal({0, 0}));
        overlay->resize(sizeToCover(target));
    } else {
        const QSize desktop = QApplication::desktop()->size();
        overlay->resize(desktop);
        // This is the top left corner unless the overlay's own size limits kept it from filling
        // the desktop; then it is centred.
        overlay->move((desktop.width() - overlay->width()) / 2, (desktop.height() - overlay->height()) / 2);
    }
    overlay->setVisible(true);
}
