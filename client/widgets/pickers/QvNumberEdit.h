#pragma once

#include <QLineEdit>

class QPushButton;

// A number that is stepped with two arrow buttons or the wheel, not typed. It is empty until it gets a value.
class QvNumberEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit QvNumberEdit(QWidget *parent = nullptr);

    // The maximum comes first.
    void setRange(int maximum, int minimum);

    // Does not check the range.
    void setValue(int value);

signals:
    void signalValueChanged(int aValue);

protected:
    void wheelEvent(QWheelEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    int m_maximum = 0;
    int m_minimum = 0;
    int m_value = 0;
    QPushButton *const m_increase;
    QPushButton *const m_decrease;
};
