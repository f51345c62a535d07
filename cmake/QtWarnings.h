#pragma once

#include <gtest/gtest.h>

#include <QRegularExpression>
#include <QtGlobal>

// Makes tests fail when Qt warns of a mistake in the program, such as a failed connect, an unregistered type of a
// queued signal, a timer that is stopped on another thread or a style sheet that cannot be parsed.
inline void failOnQtWarnings()
{
    static QtMessageHandler print = nullptr;
    print = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &context, const QString &text) {
        // X errors concern windows that have just been closed, and a signal spy may ignore arguments.
        static const QRegularExpression mistake(
            "^(?!QXcb|QSignalSpy)(Q[A-Z]\\w+(::|: )|Could not parse|Unknown property)");
        print(type, context, text);
        if (type != QtDebugMsg && type != QtInfoMsg && mistake.match(text).hasMatch())
            ADD_FAILURE() << qPrintable(text);
    });
}
