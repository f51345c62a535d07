#pragma once

#include <QLineEdit>

// The punctuation that the services refuse in names.
inline constexpr char16_t namePunctuation[] = u"~`！@#￥%…&*（）—-+=｛｝【】|、：；“”‘’《，》。？";

// Removes these characters from the field whenever its text changes. The cursor stays where the user is typing.
inline void forbidCharacters(QLineEdit *field, const QString &forbidden)
{
    QObject::connect(field, &QLineEdit::textChanged, field, [field, forbidden] {
        const auto filtered = [&](QString text) {
            for (const QChar character : forbidden)
                text.remove(character);
            return text;
        };
        const QString text = field->text(), kept = filtered(text);
        if (kept == text)
            return;
        const int cursor = filtered(text.left(field->cursorPosition())).size();
        field->setText(kept);
        field->setCursorPosition(cursor);
    });
}
