#pragma once

#include <QFrame>

class QLabel;

// Shows a QR code for a camera to read while it joins a network. The content of a QvFramelessDialog.
class QvDlgQRCode : public QFrame
{
    Q_OBJECT

public:
    explicit QvDlgQRCode(QWidget *parent = nullptr);

    void setQRCode(QString text);
    QWidget *titleWidget() const { return m_title; }

    // 250 pixels wide, without a quiet zone. Null if the text is empty or too long.
    static QPixmap createQRPixmap(QString text);

signals:
    void signalClose();

private:
    QWidget *const m_title;
    QLabel *const m_code;
};
