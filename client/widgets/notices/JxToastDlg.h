#pragma once

#include <QDialog>

class QLabel;

// A light box with an icon and a wrapped text. It is not modal, leaves the focus where it is and closes itself.
class JxToastDlg : public QDialog
{
    Q_OBJECT

public:
    explicit JxToastDlg(QWidget *parent = nullptr);

    static constexpr int untilClosed = -1;

    // Shows the toast for so many seconds. A `type` that is no ToastType leaves it without an icon.
    void setInfo(int type, QString text, int seconds);

    QString text() const { return m_plainText; }

private:
    QLabel *const m_icon;
    QLabel *const m_text;
    QString m_plainText;
};
