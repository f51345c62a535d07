#pragma once

#include <QWidget>

#include <optional>

class JxSuspectModel;
class QLineEdit;

// Edits a person's name, mobile number and identity number. The buttons belong to the pop-up around it; the result is
// reported through FaceManagerCenter.
class ModifyPersonInfoWgt : public QWidget
{
    Q_OBJECT

public:
    explicit ModifyPersonInfoWgt(QWidget *parent = nullptr);

    // Copies what it needs of the record. Null is ignored.
    void setModel(JxSuspectModel *model);
    void clear();

public slots:
    void slotConfirm();
    void slotCancel();

signals:
    void signalClose();
    void signalSending(bool isSending);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    struct Person
    {
        QString personId;
        QString orgId;
    };

    QLineEdit *const m_name;
    QLineEdit *const m_phone;
    QLineEdit *const m_idNumber;
    std::optional<Person> m_person;
};
