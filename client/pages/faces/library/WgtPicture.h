#pragma once

#include <QWidget>

class JxSuspectModel;
class QCheckBox;
class QLabel;

// A cell for grids of persons: the photo above a check box with the name. The face library shows a FaceItem instead.
class WgtPicture : public QWidget
{
    Q_OBJECT

public:
    explicit WgtPicture(QWidget *parent = nullptr);

    // Null leaves the cell blank. Persons of other organisations cannot be checked.
    void setSuspectModel(JxSuspectModel *person);
    bool isChecked() const;

private:
    QLabel *const m_photo;
    QCheckBox *const m_checkBox;
};
