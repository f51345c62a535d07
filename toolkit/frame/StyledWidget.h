#pragma once

class QWidget;

namespace Fennick {

// Widgets derived from QWidget show the background and border of their style sheet only when they paint it.
void paintStyledBackground(QWidget *widget);

// Evaluates rules that select by a dynamic property anew, after that property has changed.
void reapplyStyleSheet(QWidget *widget);

} // namespace Fennick
