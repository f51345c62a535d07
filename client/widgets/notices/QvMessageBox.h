#pragma once

#include <QWidget>

class QLabel;
class QPushButton;

// The content of a message box: title, icon, text and up to two buttons. Pages use ShowMessageBox().
class QvMessageBox : public QWidget
{
    Q_OBJECT

public:
    explicit QvMessageBox(QWidget *parent = nullptr);

    void setTextFormat(Qt::TextFormat format); // before setInfo
    void setInfo(int type, const QString &title, const QString &text, bool showCancel, bool showConfirm);

    // A MessageResult.
    int result() const { return m_result; }
    QWidget *titleWidget() const { return m_top; }

signals:
    void signalClose();

private:
    void closeWith(int result);

    QWidget *const m_top;
    QLabel *const m_title;
    QLabel *const m_icon;
    QLabel *const m_description;
    QPushButton *const m_confirm;
    QPushButton *const m_cancel;
    int m_result;
};
