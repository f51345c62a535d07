#pragma once

#include <QWidget>

class QLabel;
class QLineEdit;
class QPushButton;

// One phone number of an offline alarm, with a delete button and a line for what is wrong with it.
class WgtConfig : public QWidget
{
    Q_OBJECT

public:
    enum Error { Unchecked = -1, InvalidNumber, DuplicateNumber, NoError };

    explicit WgtConfig(QWidget *parent = nullptr);

public slots:
    QString text() const;
    void setText(QString text);
    void setCanDel(bool nret);

    // An error is shown until the number is edited; getError() keeps returning it afterwards.
    void showError(int ntype);
    bool hasError() const;
    int getError() const { return m_error; }

signals:
    void signalWgtDel(WgtConfig *item);
    void signalEditFinished(); // with a well-formed number

private:
    void checkNumber();

    QLineEdit *const m_number;
    QPushButton *const m_delete;
    QLabel *const m_errorText;
    int m_error = Unchecked;
};
