#pragma once

#include <QWidget>

// The last row of a PhoneList, which adds a number.
class WgtAddBtn : public QWidget
{
    Q_OBJECT

public:
    explicit WgtAddBtn(QWidget *parent = nullptr);

signals:
    void signalWgtAdd();
};
