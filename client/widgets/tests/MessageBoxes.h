#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QLabel>
#include <QTimer>

#include <functional>

// Closes message boxes and tips as they open, as an operator would, and keeps their texts.
class MessageBoxes
{
public:
    MessageBoxes()
    {
        m_timer.callOnTimeout([this] { closeCurrent(); });
        m_timer.start(5);
    }

    const char *answer = "pBtn_Confirm"; // the button to press in a message box
    std::function<void()> beforeAnswer;  // runs while one is open
    QStringList texts;

private:
    void closeCurrent()
    {
        QWidget *const window = QApplication::activeModalWidget();
        const bool isTip = window && window->objectName() == "QvTip";
        if (!isTip && !(window && window->findChild<QWidget *>("QvMessageBox")))
            return;
        texts << window->findChild<QLabel *>("lab_Desc")->text();
        if (isTip) {
            window->close();
            return;
        }
        if (beforeAnswer)
            beforeAnswer();
        window->findChild<QAbstractButton *>(answer)->click();
    }

    QTimer m_timer;
};
