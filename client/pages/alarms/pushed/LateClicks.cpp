#include "pages/alarms/pushed/LateClicks.h"

#include <QCursor>
#include <QDeadlineTimer>
#include <QPointer>
#include <QWidget>

#include <algorithm>
#include <vector>

namespace {

// Whoever clicks again because nothing seems to happen does so after about a second, and hardly moves the pointer. A
// click elsewhere is meant for what the pop-up has covered.
constexpr int expectedMs = 1500;
constexpr QMargins reach(30, 30, 30, 30);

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
    const QRect spot = QRect(QCursor::pos(), QSize(1, 1)) + reach;
    formerPlaces.push_back({popup, popup->geometry() & spot, QDeadlineTimer(expectedMs)});
}

bool lateClicks::isOne(const QWindow *window, const QPoint &place)
{
    return std::any_of(formerPlaces.begin(), formerPlaces.end(), [&](const FormerPlace &former) {
        const bool isBack = former.popup && former.popup->windowHandle() == window;
        return !isBack && former.area.contains(place) && !former.end.hasExpired();
    });
}
