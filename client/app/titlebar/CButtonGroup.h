#pragma once

#include <QButtonGroup>

class CTiltlePushButton;

// The exclusive group of the module buttons. It highlights the labels of the checked and the hovered button.
class CButtonGroup : public QButtonGroup
{
    Q_OBJECT

public:
    using QButtonGroup::QButtonGroup;

    // After all buttons have been added.
    void Init();

    void HighlightIndex(int index);
    void SetButtonsVisible(bool visible);

signals:
    void signalHovered(int index, bool bHover);

public slots:
    void slotHovered(int index, bool bHover);

private:
    QList<CTiltlePushButton *> titleButtons() const;
};
