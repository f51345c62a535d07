/*
 * Keeps one state, a look for each of its two values, and one slider offset. The setters that take
 * two values store the first in the look for off and the second in the look for on, and painting
 * picks the look by the current state. Both a click and setChecked() change the state, but only a
 * click lets updateValue() move the offset gradually.
 */
#pragma once

#include <QTimer>
#include <QWidget>

// An on/off switch whose slider moves after a click.
class SwitchButton : public QWidget
{
    Q_OBJECT

public:
    // The image style shows the picture of the current state alone, without background, slider or
    // text.
    enum ButtonStyle { ButtonStyle_Rect, ButtonStyle_CircleIn, ButtonStyle_CircleOut, ButtonStyle_Image };

    explicit SwitchButton(QWidget *parent = nullptr);

    bool isChecked() const { return m_checked; }
    QSize sizeHint() const override { return {40, 20}; }

public slots:
    void setChecked(bool checked);
    void setButtonStyle(SwitchButton::ButtonStyle buttonStyle);
    void setBgColor(QColor bgColorOff, QColor bgColorOn);
    void setSliderColor(QColor sliderColorOff, QColor sliderColorOn);
    void setTextColor(QColor textColorOff, QColor textColorOn);
    void setText(QString textOff, QString textOn);
    void setImage(QString imageOff, QString imageOn);
    void setSpace(int space);
    void setRectRadius(int rectRadius);

signals:
    // Emitted after a click and by setChecked(). A slot may set the switch back.
    void checkedChanged(bool checked);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private slots:
    void updateValue();

private:
    struct Look
    {
        QColor background, slider, textColor;
        QString text, image;
    };

    int restingOffset() const;
    void putSliderAtRest();

    // Already holds the new state while the slider is still moving.
    bool m_checked = false;
    ButtonStyle m_style = ButtonStyle_CircleIn;
    Look m_off{{225, 225, 225}, {100, 100, 100}, {255, 255, 255}, {}, ":/image/btncheckoff1.png"};
    Look m_on{{250, 250, 250}, {100, 184, 255}, {10, 10, 10}, {}, ":/image/btncheckon1.png"};
    int m_space = 2;
    int m_radius = 5;
    // Counted from where the slider rests when the switch is off.
    int m_sliderOffset = 0;
    QTimer m_animation;
};
