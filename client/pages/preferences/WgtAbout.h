#pragma once

#include <QWidget>

// The about box: logo, version and copyright.
class WgtAbout : public QWidget
{
    Q_OBJECT

public:
    explicit WgtAbout(QWidget *parent = nullptr);

signals:
    void signalClose();

public slots:
    void on_pBtnClose_clicked() { emit signalClose(); }
};
