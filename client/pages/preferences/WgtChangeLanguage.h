/*
 * A dialog whose three slots all end in signalClose(), leaving it to the listener to hide it; only
 * on_pBtnSure_clicked() stores the language.
 */
#pragma once

#include <QWidget>

class QComboBox;

// Chooses the language for the next start.
class WgtChangeLanguage : public QWidget
{
    Q_OBJECT

public:
    explicit WgtChangeLanguage(QWidget *parent = nullptr);

signals:
    void signalClose();

public slots:
    void on_pBtnSure_clicked();
    void on_pBtnCancel_clicked() { emit signalClose(); }
    void on_pBtnClose_clicked() { emit signalClose(); }

protected:
    void showEvent(QShowEvent *event) override;

private:
    QComboBox *const m_languages;
};
