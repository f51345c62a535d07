#pragma once

#include <QCoreApplication>
#include <QDialog>

class QCheckBox;
class QLineEdit;

namespace webview {

// A page's alert(), confirm() or prompt().
class Question : public QDialog
{
    Q_DECLARE_TR_FUNCTIONS(webview::Question)

public:
    enum Kind { Alert, Confirm, Prompt };

    Question(Kind kind, const QString &site, const QString &message, const QString &answer, QWidget *parent);

    // Lets the operator end the page's questions.
    void offerSilence();
    bool isSilenceChosen() const;

    QString answer() const;

private:
    QLineEdit *m_answer;
    QCheckBox *m_silence;
};

} // namespace webview
