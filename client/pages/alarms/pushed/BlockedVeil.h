#pragma once

#include <QWidget>

// Makes the content of a window pale while a modal dialog keeps clicks from it, so that its buttons don't look as if
// they could be used.
class BlockedVeil : public QWidget
{
public:
    explicit BlockedVeil(QWidget *content);

protected:
    bool eventFilter(QObject *window, QEvent *event) override;
    void paintEvent(QPaintEvent *) override;
};
