#pragma once

#include <QApplication>
#include <QLabel>
#include <QPushButton>
#include <QTimer>

// Answers message boxes as they open, and notes the texts of error tips.
struct Operator
{
    Operator()
    {
        QObject::connect(&timer, &QTimer::timeout, [this] {
            for (QWidget *window : QApplication::topLevelWidgets()) {
                const auto *text = window->findChild<QLabel *>("lab_Desc");
                if (!text || !window->isVisible())
                    continue;
                lastText = text->text();
                if (auto *button = window->findChild<QPushButton *>(confirms ? "pBtn_Confirm" : "pBtn_Cancel"))
                    button->click();
            }
        });
        timer.start(10);
    }

    bool confirms = true;
    QString lastText;
    QTimer timer;
};
