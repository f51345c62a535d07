#pragma once

#include <QWidget>

class QLineEdit;

// Asks where downloads go, and whether to ask again. Its owner supplies the cancel and confirm buttons.
class WgtFilePathConfig : public QWidget
{
    Q_OBJECT

public:
    explicit WgtFilePathConfig(QWidget *parent = nullptr);

    QString filePath() const;
    void setFilePath(QString path);

public slots:
    void onChangePath();
    void onCancel() { emit signalClose(false); }
    void onConfirm() { emit signalConfirm(false); }

signals:
    void signalClose(bool isCheck = false);
    void signalConfirm(bool isCheck = false);
    // Only for a folder from the chooser, not for typing.
    void signalFilePathChange(QString &filePath);
    void signalRemindCheck(bool isCheck = false);

private:
    QLineEdit *const m_path;
};
