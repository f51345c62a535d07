#pragma once

#include "core/tests/SessionTest.h"
#include "widgets/tests/Toasts.h"

#include <QAbstractButton>

// A signed-in session, and what the tests of the alarm windows need to look at them.
class AlarmPageTest : public SessionTest
{
protected:
    template <class Widget = QWidget>
    static Widget *part(const QWidget &window, const QString &name)
    {
        return window.findChild<Widget *>(name);
    }

    static void press(const QWidget &window, const char *name) { part<QAbstractButton>(window, name)->click(); }

    static std::string textOf(const QWidget &window, const char *name, const char *property = "text")
    {
        return part(window, name)->property(property).toString().toStdString();
    }

    // The texts of the toasts shown since the last call.
    std::string takeToasts() { return toasts.take().join(" | ").toStdString(); }

    QJsonObject lastSent(const char *path) const
    {
        const auto requests = service.requests(path);
        return requests.empty() ? QJsonObject() : JsonObjectFromString(QString::fromStdString(requests.back().body));
    }

    Toasts toasts;
    const std::vector<Fault> failures = {{Fault::CutOff}, {Fault::NotJson}, {Fault::Empty}, {Fault::Code, 500}};
};
