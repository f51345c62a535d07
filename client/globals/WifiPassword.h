#pragma once

#include <QRegExpValidator>

// Validates a Wi-Fi password: 8 to 64 characters without white space.
inline const QRegExpValidator *g_wifiPasswordValidator()
{
    // Never destroyed, as the application object would be gone by then.
    static const auto *const validator = new QRegExpValidator(QRegExp("^\\S{8,64}$"), nullptr);
    return validator;
}
