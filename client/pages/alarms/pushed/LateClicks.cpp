#include "pages/alarms/pushed/LateClicks.h"

#include <QDeadlineTimer>
#include <QPointer>
#include <QWidget>

#include <algorithm>
#include <vector>

namespace {

// Whoever clicks again because nothing seems to happen does so after about a second.
constexpr int expectedMs = 1500;

struct FormerPlace
{
    QPointer<const QWidget> popup;
    QRect area;
    QDeadlineTimer end;
};

std::vector<FormerPlace> formerPlaces;

} // namespace

void lateClicks::expectAt(const QWidget *popup)
{
    const auto isOver = [](const FormerPlace &former) { return former.end.hasExpired(); };
    formerPlaces.erase(std::remove_if(formerPlaces.begin(), formerPlaces.end(), isOver), formerPlaces.end());
    formerPlaces.push_back({popup, popup->geometry(), QDeadlineTimer(expectedMs)});
}

bool lateClicks::isOne(const QWindow *window, const QPoint &place)
{
    return std::any_of(formerPlaces.begin(), formerPlaces.end(), [&](const FormerPlace &former) {
        const bool isBack = former.popup && former.popup->windowHandle() == window;
        return !isBack && former.area.contains(place) && !former.end.hasExpired();
    });
}
