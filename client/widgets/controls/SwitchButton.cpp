/*
 * Paints a switch and moves its slider in small timer steps after a click. A click flips the state
 * at once and starts the timer, whose ticks shift the offset until it reaches the resting place
 * for that state. setChecked() with a new state, a change of style and a resize skip the movement
 * and put the slider there directly. Painting reads state and offset separately, so colours and
 * text change at once while the slider is still under way.
 */
#include "widgets/controls/SwitchButton.h"

#include "globals/ScreenPixels.h"

#include <QIcon>
#include <QPainter>
#include <QStyle>

SwitchButton::SwitchButton(QWidget *parent) : QWidget(parent)
{
    m_animation.setInterval(5);
    connect(&m_animation, &QTimer::timeout, this, &SwitchButton::updateValue);
}

void SwitchButton::setChecked(bool checked)
{
    update();
    if (checked == m_checked)
        return;
    m_checked = checked;
    putSliderAtRest();
    // Comes last, so that a slot which sets the switch back finds the new state complete and is
    // not overruled afterwards.
    emit checkedChanged(checked);
}

void SwitchButton::setButtonStyle(ButtonStyle buttonStyle)
{
    m_style = buttonStyle;
    putSliderAtRest();
}

void SwitchButton::setBgColor(QColor bgColorOff, QColor bgColorOn)
{
    m_off.background = bgColorOff;
    m_on.background = bgColorOn;
    update();
}

void SwitchButton::setSliderColor(QColor sliderColorOff, QColor sliderColorOn)
{
    m_off.slider = sliderColorOff;
    m_on.slider = sliderColorOn;
    update();
}

void SwitchButton::setTextColor(QColor textColorOff, QColor textColorOn)
{
    m_off.textColor = textColorOff;
    m_on.textColor = textColorOn;
    update();
}

void SwitchButton::setText(QString textOff, QString textOn)
{
    m_off.text = textOff;
    m_on.text = textOn;
    update();
}

void SwitchButton::setImage(QString imageOff, QString imageOn)
{
    m_off.image = imageOff;
    m_on.image = imageOn;
    update();
}

void SwitchButton::setSpace(int space)
{
    m_space = space;
    update();
}

void SwitchButton::setRectRadius(int rectRadius)
{
    m_radius = rectRadius;
    update();
}

// For a switch of 40 by 20 that is on, the offset is 20 for the rectangle and the inner circle.
// With a space of 2 it is 22 for the outer circle, whose diameter of 18 then ends at the right
// edge.
int SwitchButton::restingOffset() const
{
    if (!m_checked)
        return 0;
    if (m_style == ButtonStyle_Rect)
        return width() - width() / 2;
    return width() - height() + (m_style == ButtonStyle_CircleOut ? m_space : 0);
}

void SwitchButton::putSliderAtRest()
{
    m_animation.stop();
    m_sliderOffset = restingOffset();
    update();
}

void SwitchButton::updateValue()
{
    // At a width of 200 a tick moves the slider by 4. Below 50 the division would give 0 and the
    // slider would never arrive.
    const int step = width() >= 50 ? width() / 50 : 2;
    // The last step may pass the target, so this does not test for equality; the next tick sets
    // the exact offset and stops the timer.
    if (m_checked ? m_sliderOffset >= restingOffset() : m_sliderOffset <= 0)
        return putSliderAtRest();
    m_sliderOffset += m_checked ? step : -step;
    update();
}

void SwitchButton::mousePressEvent(QMouseEvent *)
{
    m_checked = !m_checked;
    // Starts before the signal goes out: a slot that sets the switch back through setChecked()
    // stops the timer again.
    m_animation.start();
    emit checkedChanged(m_checked);
}

void SwitchButton::resizeEvent(QResizeEvent *)
{
    putSliderAtRest();
}

void SwitchButton::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const Look &look = m_checked ? m_on : m_off;
    if (m_style == ButtonStyle_Image) {
        const QSize size = sizeInUnits(QPixmap(look.image));
        QIcon(look.image).paint(&painter, QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, size, rect()));
        return;
    }

    const int w = width(), h = height(), s = m_space;
    painter.setPen(Qt::NoPen);
    painter.setBrush(look.background);
    const qreal radius = m_style == ButtonStyle_CircleIn ? h / 2.0 : m_radius;
    painter.drawRoundedRect(m_style == ButtonStyle_CircleOut ? rect().adjusted(s, s, -s, -s) : rect(), radius, radius);

    painter.setBrush(look.slider);
    if (m_style == ButtonStyle_Rect)
        painter.drawRoundedRect(s + m_sliderOffset, s, w / 2 - 2 * s, h - 2 * s, m_radius, m_radius);
    else if (m_style == ButtonStyle_CircleIn)
        painter.drawEllipse(s + m_sliderOffset, s, h - 2 * s, h - 2 * s);
    else
        painter.drawEllipse(m_sliderOffset, s / 2, h - s, h - s);

    painter.setPen(look.textColor);
    // The text goes where the resting slider leaves room: on the left when on, on the right when
    // off.
    painter.drawText(m_checked ? QRect(0, 0, w / 2 + 2 * s, h) : QRect(w / 2, 0, w / 2 - s, h), Qt::AlignCenter,
                     look.text);
}
