#pragma once

#include <QPoint>

class QWidget;
class QWindow;

// Clicks that were still meant for an alarm's pop-up, which has just gone: one too many on "Go and see" must not press
// what lies below, such as "Stop all". GUI thread only.
namespace lateClicks {

// Called when the pop-up goes, while it still has its place.
void expectAt(const QWidget *popup);

// Whether a click on `window`, at `place` on the screen, is one.
bool isOne(const QWindow *window, const QPoint &place);

} // namespace lateClicks
