/*
 * Steps an integer with buttons and wheel and reports it through the text. Each change goes
 * through setValue(), which stores the number and writes the text; the text's change then emits
 * signalValueChanged(). The limits are applied by the buttons and the wheel before that call.
 */
#include "widgets/pickers/QvNumberEdit.h"

#include "widgets/FormParts.h"

#include <QPushButton>
#include <QWheelEvent>

static constexpr QSize buttonSize(16, 12);

QvNumberEdit::QvNumberEdit(QWidget *parent)
    : QLineEdit(parent)
    , m_increase(form::named<QPushButton>("pBtn_Increase", this))
    , m_decrease(form::named<QPushButton>("pBtn_Decrease", this))
{
    setReadOnly(true);
    setTextMargins(2, 0, 20, 0);
    for (QPushButton *button : {m_increase, m_decrease}) {
        button->resize(buttonSize);
        button->setCursor(Qt::PointingHandCursor);
    }
    connect(m_increase, &QPushButton::clicked, this, [this] {
        if (m_value < m_maximum)
            setValue(m_value + 1);
    });
    connect(m_decrease, &QPushButton::clicked, this, [this] {
        if (m_value > m_minimum)
            setValue(m_value - 1);
    });
    // Setting the same number again emits nothing, but a first setValue(0) does, as the field was
    // empty.
    connect(this, &QLineEdit::textChanged, this,
            [this](const QString &text) { emit signalValueChanged(text.toInt()); });
}

void QvNumberEdit::setRange(int maximum, int minimum)
{
    m_maximum = maximum;
    m_minimum = minimum;
}

void QvNumberEdit::setValue(int value)
{
    m_value = value;
    setText(QString::number(value));
}

void QvNumberEdit::wheelEvent(QWheelEvent *event)
{
    // One notch is 120: a delta of 240 adds 2, and one of 60 adds nothing.
    const int value = m_value + event->angleDelta().y() / QWheelEvent::DefaultDeltasPerStep;
    setValue(value > m_maximum ? m_maximum : std::max(value, m_minimum));
}

void QvNumberEdit::resizeEvent(QResizeEvent *)
{
    // The buttons are in no layout, so they are placed by hand as a centred stack. In a field 30
    // high they start at y 3 and 15.
    m_increase->move(width() - buttonSize.width() - 10, (height() - 2 * buttonSize.height()) / 2);
    m_decrease->move(m_increase->x(), m_increase->y() + buttonSize.height());
}
