#pragma once

#include <QWidget>

class QLabel;
class QPushButton;

// Shows the QR code of the page on which a phone adds photos to a person type. The content of a WgtModalBase.
class FaceDlgQRCode : public QWidget
{
    Q_OBJECT

public:
    explicit FaceDlgQRCode(QWidget *parent = nullptr);

    void generateQRCode(QString orgId, int typeId, QString typeName, QString baseType);

public slots:
    // Saves the dialog, without its buttons, as an image.
    void slotOnSave();

signals:
    void signalClose();

private:
    QLabel *const m_title;
    QLabel *const m_code;
    QPushButton *const m_close;
    QPushButton *const m_save;
};
