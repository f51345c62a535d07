#pragma once

#include <QString>
#include <QVector>

class QWidget;

// A running polling plan is never replaced without the operator's consent. GUI thread only.

// True when no plan runs, or the operator has agreed to stop it. Stopping also forgets the saved live-view windows.
// Without a `parent` the question belongs to the main window.
bool stopRunningPlan(const QString &title, const QString &question, QWidget *parent = nullptr);

// Whether a new plan would end a running one or a download.
bool doesPlanNeedConsent();

// True when it needs none, or the operator agrees. Nothing ends before the new plan starts.
bool mayStartPlan(const QString &title, const QString &question);

void returnToLiveView();

// Instead of the running one.
void startPlan(const QVector<QString> &deviceIds, int intervalSeconds, const QString &taskId);
