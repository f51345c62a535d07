#pragma once

#include <QHeaderView>

// The header of the download table, with a check box in its first section.
class QtHeaderView : public QHeaderView
{
    Q_OBJECT

public:
    explicit QtHeaderView(QWidget *parent = nullptr);

    // Draws the check box of a header section or of a cell below it.
    static void paintCheckBox(QPainter *painter, const QRect &cell, bool isChecked);

public slots:
    void onHeaderClicked(int nIndex);
    void SetChecked(bool nret);

protected:
    void paintSection(QPainter *painter, const QRect &rect, int logicalIndex) const override;

private:
    bool m_isChecked = false;
};
