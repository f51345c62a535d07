#pragma once

#include "pages/faces/records/RecordTableStyle.h"

#include <QHeaderView>

// The header of the record table. Its first section selects all records or none.
class FaceRecordHeaderView : public QHeaderView
{
    Q_OBJECT

public:
    explicit FaceRecordHeaderView(QWidget *parent = nullptr);

    void setCheckState(bool allSelected, bool showCheckBox);

signals:
    void signaldidSelected(bool isSelected);

protected:
    void paintSection(QPainter *painter, const QRect &rect, int logicalIndex) const override;

private:
    void onSectionClicked(int logicalIndex);

    RecordTableStyle m_style;
    bool m_allSelected = false;
    bool m_showCheckBox = true;
};
