#pragma once

#include <QPushButton>

// The × of a dialog. Escape clicks it, too. Where a panel inside the dialog has one of its own, that comes first.
class CloseButton : public QPushButton
{
    Q_OBJECT

public:
    explicit CloseButton(QWidget *parent = nullptr);

private:
    void clickInnermost();
};
