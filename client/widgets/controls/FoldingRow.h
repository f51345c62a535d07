#pragma once

#include <QWidget>

class QBoxLayout;

// Two groups of controls side by side; where the row is too narrow for both, the second group goes below the first.
class FoldingRow : public QWidget
{
    Q_OBJECT

public:
    FoldingRow(QWidget *first, QWidget *second, int spacing);

    QSize minimumSizeHint() const override;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    QWidget *m_first;
    QWidget *m_second;
    QBoxLayout *m_layout;
};
