#pragma once

#include "support/Wall.h"
#include "support/WholeClient.h"

#include <QApplication>
#include <QElapsedTimer>

#include <algorithm>

// For tests in which a service accepts requests and never responds.
namespace tour {

// Two seconds, more with sanitizers. Requests time out after five at the earliest.
constexpr std::chrono::milliseconds limit = timeout / 5;

struct Silence
{
    const char *service;
    std::vector<std::string> paths; // where its addresses begin
    const char *camera;             // which does without the service
    const char *branch;             // of the camera
};

inline const Silence silences[] = {
    {"video platform", {"user/login", "fusion/", "flow/", "ai/", "camera/", "event/", "dcs/"}, "WW24012201", "122"},
    {"second family", {"agent/", "api/assign", "api/vandrel"}, "WW24011301", "113"},
    {"recordings", {"timeline/"}, "WW24013101", "131"},
    {"gateway", {"gb/", "device/", "current/", "user/share", "notify/", "kolva/", "osd/", "xml/"}, "WW24012104", "121"},
    {"camera settings", {"pavro/", "lookup/"}, "WW24011204", "112"},
    {"organisation", {"api/v1/", "ms/v1/", "app/v1/", "v1/"}, "WW24012104", "121"}, // both are known already
};

inline void expectSoon(User &user, const QString &expectation, const std::function<bool()> &holds,
                       std::chrono::milliseconds within = limit)
{
    QElapsedTimer time;
    time.start();
    waitLong(user, expectation, holds, 60);
    EXPECT_LT(time.elapsed(), within.count()) << qPrintable(expectation);
}

inline bool isShown(const char *window)
{
    const QWidgetList windows = QApplication::topLevelWidgets();
    return std::any_of(windows.begin(), windows.end(),
                       [=](const QWidget *shown) { return shown->isVisible() && shown->objectName() == window; });
}

} // namespace tour
