#pragma once

#include <QFrame>

class QLabel;
class QPushButton;

// Covers an empty list with an image, a sentence and a button that adds the first item.
class FmNoItems : public QFrame
{
    Q_OBJECT

public:
    explicit FmNoItems(QWidget *parent = nullptr);

    void setTexts(const QString &description, const QString &buttonText);

signals:
    void signalAddAction();

private:
    QLabel *const m_description;
    QPushButton *const m_add;
};
