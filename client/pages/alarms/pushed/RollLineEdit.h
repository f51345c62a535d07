#pragma once

#include <QLineEdit>
#include <QTimer>

// A read-only, centred line edit that scrolls a text too long for it, one character at a time.
class RollLineEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit RollLineEdit(QWidget *parent = nullptr);

protected:
    void paintEvent(QPaintEvent *event) override;
    void showEvent(QShowEvent *) override { m_timer.start(); }
    void hideEvent(QHideEvent *) override { m_timer.stop(); }

private:
    bool isTooLong() const;
    void advance();

    QTimer m_timer;
    int m_offset = 0; // of the first character drawn
};
