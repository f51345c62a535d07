#pragma once

#include <QString>
#include <QVector>

class QWidget;

// A running polling plan is never replaced without the operator's consent. GUI thread only.

// True when no plan runs, or the operator has agreed to stop it. Stopping also forgets the saved live-view windows.
// Without a `parent` the question belongs to the main window.
bool stopRunningPlan(const QString &title, const QString &question, QWidget *parent = nullptr);

// The same before a new plan starts, which would also end a running download.
bool makeWayForPlan(const QString &title, const QString &question);

void returnToLiveView();
void startPlan(const QVector<QString> &deviceIds, int intervalSeconds, const QString &taskId);
