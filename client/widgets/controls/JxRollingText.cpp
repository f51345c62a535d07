/*
 * Sets up a small tool window of fixed starting size whose translucent background leaves the text
 * standing alone.
 */
#include "widgets/controls/JxRollingText.h"

JxRollingText::JxRollingText(QWidget *parent) : QLabel(parent, Qt::Tool | Qt::FramelessWindowHint)
{
    setAttribute(Qt::WA_TranslucentBackground);
    resize(200, 40);

    QPalette white = palette();
    white.setColor(QPalette::WindowText, Qt::white);
    setPalette(white);
}
