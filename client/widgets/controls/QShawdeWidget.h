#pragma once

#include <QWidget>

// A half-transparent white shade over part of a page. It centres its children, and closes the add-device pop-up
// among them on a click beside it.
class QShawdeWidget : public QWidget
{
public:
    explicit QShawdeWidget(QWidget *parent = nullptr);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void resizeEvent(QResizeEvent *) override { centreChildren(); }
    void showEvent(QShowEvent *) override { centreChildren(); }

private:
    void centreChildren();
};
