#pragma once

#include <QSize>
#include <QString>

class QWidget;

// How pages report to the operator. GUI thread only; every parent may be null. Texts are shown as plain text.

enum ToastType { ToastDone, ToastError, ToastWarning, ToastInfo, ToastWaiting };
enum MessageType { MessageSuccess, MessageWarning, MessageError };
enum MessageResult { MessageConfirmed, MessageCancelled };

// Modal: these return when the tip has closed itself, after 1.5 seconds.
void ShowSuccessTip(const QString &text, QWidget *parent);
void ShowErrorTip(const QString &text, QWidget *parent);

// Returns at once. `type` is a ToastType. A toast with the same text takes the place of the former one.
void ShowToast(int type, QString text, QWidget *parent, int seconds = 2);

// Modal. `type` is a MessageType, the result a MessageResult: 0 only after the confirm button. Rich text is
// for the client's own texts only.
int ShowMessageBox(int type, const QString &title, const QString &text, QWidget *parent, bool showCancel = true,
                   bool showConfirm = true, Qt::TextFormat format = Qt::PlainText);

// Returns after HideDlgWaiting(), after the time-out, when another waiting dialog replaces this one, or when the page
// `anchor` is closed, which takes no input meanwhile. Without an anchor the whole client takes none.
void ShowDlgWaiting(const QString &text, int timeoutMs, QWidget *anchor);
void HideDlgWaiting();

// Centres a window on `anchor`, but at least 10 pixels right of its left edge.
void MoveToCenterOf(QWidget *widget, QWidget *anchor);

// Centres a window on the screen of its parent or else of the window in use; without either, on the primary one.
void MoveToDesktopCenter(QWidget *window);

// The size of a window that covers `target`. Window managers would take one that is as large as the screen for a
// full-screen window, and put it above alarms.
QSize sizeToCover(const QWidget *target);

// Shows a window over `target`, or over the whole desktop if that is null.
void ShowOverlayOn(QWidget *overlay, QWidget *target);
