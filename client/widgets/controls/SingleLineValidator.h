#pragma once

#include <QLineEdit>
#include <QPointer>
#include <QValidator>

// Removes line ends from a field's text before the field's former validator sees it. Text that was copied from a table
// or a terminal ends with one, which a line edit would keep and show as a blank.
class SingleLineValidator : public QValidator
{
public:
    static void installOn(QLineEdit *field)
    {
        if (!dynamic_cast<const SingleLineValidator *>(field->validator()))
            field->setValidator(new SingleLineValidator(field));
    }

    State validate(QString &text, int &cursor) const override
    {
        cursor = withoutLineEnds(text.left(cursor)).size();
        text = withoutLineEnds(text);
        return m_former ? m_former->validate(text, cursor) : Acceptable;
    }

    void fixup(QString &text) const override
    {
        if (m_former)
            m_former->fixup(text);
    }

private:
    explicit SingleLineValidator(QLineEdit *field) : QValidator(field), m_former(field->validator()) {}

    static QString withoutLineEnds(QString text) { return text.remove('\r').remove('\n'); }

    const QPointer<const QValidator> m_former;
};
