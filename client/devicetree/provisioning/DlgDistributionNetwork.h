#pragma once

#include <QFrame>

class QLabel;
class QLineEdit;
class QTimer;

// Asks for the name and password of a Wi-Fi network, and shows them as a QR code for a camera to read.
class DlgDistributionNetwork : public QFrame
{
    Q_OBJECT

public:
    explicit DlgDistributionNetwork(QWidget *parent = nullptr);

    // Opens one in a window of its own.
    static void showOverMainWindow();

    QWidget *titleWidget() const { return m_title; }

signals:
    // Also emitted before the QR code is shown, so the opener may delete this only with deleteLater().
    void signalClose();

public slots:
    // Returns when the operator has closed the QR code.
    void slotGenerateQRCode();

private:
    void fillTitle();
    QWidget *makeFields();
    void showError(const QString &text);

    QWidget *const m_title;
    QLineEdit *const m_name;
    QLineEdit *const m_password;
    QLabel *const m_errorIcon;
    QLabel *const m_errorText;
    QTimer *const m_raiseTimer;
};
