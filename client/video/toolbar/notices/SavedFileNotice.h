#pragma once

#include <QString>
#include <QTimer>

class QPushButton;
class QWidget;

// What both notices of a saved file do: offer to show it in the file manager, and hide after five seconds.
class SavedFileNotice
{
public:
    void setFilePath(QString path) { m_filePath = std::move(path); }

protected:
    explicit SavedFileNotice(QWidget *notice);

    QPushButton *makeOpenButton(const QString &text);

    QTimer m_hideTimer;

private:
    QString m_filePath;
};
