#pragma once

#include <QWidget>

class QLabel;
class QVBoxLayout;

// The frame that the wall's dialogs share: a title with a close button, a body, an error line and two buttons.
class DialogPanel : public QWidget
{
    Q_OBJECT

public:
    QWidget *titleWidget() const { return m_titleBar; }

signals:
    void signalClose();

protected:
    DialogPanel(const QString &title, const QString &confirmText, QWidget *parent);

    QVBoxLayout *body() const { return m_body; }
    void showError(const QString &text); // an empty text clears it

    virtual void confirm() = 0;

private:
    QWidget *m_titleBar;
    QVBoxLayout *m_body;
    QLabel *m_error;
};
