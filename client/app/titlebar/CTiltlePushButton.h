#pragma once

#include <QPushButton>

class QLabel;

// A module button of the title bar: an icon from the style sheet above a label. While the pointer rests on it, each key
// press in the application closes the menu of the big screens.
class CTiltlePushButton : public QPushButton
{
    Q_OBJECT

public:
    explicit CTiltlePushButton(QWidget *parent = nullptr);

    void InitButton(const QString &text, int index);
    void SetTextHighlight(bool on);
    int GetIndex() const { return m_nIndex; }

signals:
    void signalHovered(int index, bool bHover);
    void signalHideBigScreenSetting();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void enterEvent(QEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    int m_nIndex = 0;
    QLabel *const m_pTextLabel;
};
