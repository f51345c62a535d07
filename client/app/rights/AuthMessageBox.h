#pragma once

#include <QDialog>

class QLabel;
class QPushButton;

// A notice that asks the operator to complete a certification or to apply for the right to watch video.
class AuthMessageBox : public QDialog
{
    Q_OBJECT

public:
    explicit AuthMessageBox(QWidget *parent = nullptr);

    void setText(const QString &title, const QString &description);
    void setConfirmText(const QString &text);
    void setCancelVisible(bool visible);

    // After exec(): false only when the confirm button closed the box.
    bool isCancelled() const { return result() != Accepted; }

private:
    QLabel *const m_title;
    QLabel *const m_description;
    QPushButton *const m_cancel;
    QPushButton *const m_confirm;
};
