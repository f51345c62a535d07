#pragma once

#include "restmgr/faces/JxSuspectModel.h"

#include <QWidget>

class JxImageView;
class QCheckBox;
class QLabel;

// The card of one person: photo, name, masked identity number, a check box, and an edit button under the mouse.
class FaceItem : public QWidget
{
    Q_OBJECT

public:
    static constexpr QSize cardSize{220, 322}; // including the gaps to the next cards

    explicit FaceItem(QWidget *parent = nullptr);

    // The record must outlive the card. Null is ignored.
    void setModel(JxSuspectModel *model);
    void showPhoto(); // once the record has it
    void setChecked(bool isChecked);
    bool isChecked() const;

protected:
    void enterEvent(QEvent *event) override;
    void leaveEvent(QEvent *event) override;

private slots:
    void on_pBtn_modify_clicked();
    void on_checkBox_stateChanged(int state);
    void slot_willModifyPersonName(QString personId);

private:
    JxImageView *const m_photo;
    QWidget *const m_hoverPanel;
    QCheckBox *const m_checkBox;
    QLabel *const m_name;
    QLabel *const m_idNumber;
    JxSuspectModel *m_model = nullptr;
};
