#pragma once

#include <QFrame>

class QCheckBox;

// A custom label in the label editor: a check box, the name, and a button on its corner that deletes it.
class LabelChip : public QFrame
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 30;

    LabelChip(const QString &name, int labelId, QWidget *parent);

    QString name() const { return m_name; }
    QCheckBox *box() const { return m_box; }
    int labelId() const;
    void setLabelId(int id);

signals:
    void deleteClicked();

private:
    const QString m_name;
    QCheckBox *const m_box;
};
