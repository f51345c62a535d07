#pragma once

class QWidget;

// Makes a top-level window translucent. Without a compositor its transparent parts would be black, so there it is
// painted over a snapshot of its owner window, or else of the screen. Call it before the window is shown.
// `border` is the width of the shadow around an otherwise opaque window. Without a compositor, a thin outline takes its
// place.
void makeTranslucent(QWidget *window, int border = 0);

// Gives the content of a translucent window the soft shadow that all frames share.
void addFrameShadow(QWidget *content, int blurRadius);
