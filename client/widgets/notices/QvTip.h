#pragma once

#include <QDialog>
#include <QTimer>

// A small dark box with an icon and one line of text, which accepts itself a while after it was shown.
class QvTip : public QDialog
{
    Q_OBJECT

public:
    enum Type { Success, Error };

    QvTip(int type, QString text, int durationMs, QWidget *parent = nullptr);

protected:
    void showEvent(QShowEvent *event) override;

private:
    QTimer m_timer;
};
