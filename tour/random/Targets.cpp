/*
 * Picks points on the screen for random input. widget() gathers the widgets that could take input,
 * ranks them by a weighted draw and returns the best one whose point is not covered. blind() draws
 * a window and then a point in it, with no regard to what lies there except for isAllowed().
 * Widgets are known by path and position rather than by address, and windows are sorted, so the
 * order in which Qt lists them does not influence the choice. The counts in m_uses connect
 * successive calls of widget().
 */
#include "random/Targets.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QMenu>
#include <QScreen>
#include <QVector>

#include <algorithm>
#include <cmath>
#include <tuple>

namespace tour {

namespace {

QString describe(const QWidget *widget)
{
    // At most three names, outermost first, where a part without an object name gives its class
    // name.
    QStringList path;
    for (const QWidget *part = widget; part && path.size() < 3; part = part->parentWidget())
        path.prepend(part->objectName().isEmpty() ? part->metaObject()->className() : part->objectName());
    return path.join('/');
}

bool isControl(const QWidget *widget)
{
    return qobject_cast<const QAbstractButton *>(widget) || qobject_cast<const QLineEdit *>(widget) ||
           qobject_cast<const QComboBox *>(widget) || qobject_cast<const QAbstractSlider *>(widget) ||
           qobject_cast<const QMenu *>(widget);
}

bool isRowList(const QWidget *widget)
{
    // The rows are painted on the view's viewport, a child of the view, and clicks arrive there.
    // So the viewport passes and the view itself does not.
    const auto *view = qobject_cast<const QAbstractItemView *>(widget->parentWidget());
    return view && view->viewport() == widget;
}

bool takesInput(const QWidget *widget)
{
    // An open pop-up takes input ahead of a modal dialog, so the dialog is asked for only when
    // there is no pop-up.
    const QWidget *owner = QApplication::activePopupWidget();
    if (!owner)
        owner = QApplication::activeModalWidget();
    return !owner || widget == owner || owner->isAncestorOf(widget);
}

bool endsClient(const QWidget *widget)
{
    // Both names must match: a button of the same name in another window stays a candidate.
    return widget->objectName() == "pBtnClose" &&
           QStringList{"Orvane", "WgtLogin"}.contains(widget->window()->objectName());
}

QPoint placeOn(const QWidget *widget, const Random &random, const QString &name)
{
    const auto between = [&](int length, const char *axis) {
        // Keeps clear of the edges: for a width of 200, ranks from 0 to 1 give 20 to 180. The axis
        // is part of the key, so that x and y get separate ranks.
        return int(length * (0.1 + 0.8 * random.rank((name + axis).toStdString())));
    };
    return widget->mapToGlobal({between(widget->width(), "x"), between(widget->height(), "y")});
}

} // namespace

std::optional<Target> Targets::widget(Random random, Kind kind)
{
    struct Candidate
    {
        double rank;
        const QWidget *widget;
        QString identity;
        Target target;
    };
    QVector<Candidate> candidates;
    for (const QWidget *widget : QApplication::allWidgets()) {
        if (!widget->isVisible() || !widget->isEnabled() || !takesInput(widget) || endsClient(widget) ||
            (kind == RowsOfLists && !isRowList(widget)))
            continue;
        const QString name = describe(widget);
        const QPoint corner = widget->mapTo(widget->window(), QPoint());
        // Siblings with the same path differ by their corner. It is measured within the window, so
        // moving the window keeps the counts.
        const QString identity = name + QString::number(corner.x()) + ',' + QString::number(corner.y());
        // The rows of a list count as one widget, but are worth many visits.
        const int visits = m_uses.value(identity) / (isRowList(widget) ? 10 : 1);
        // A row list chosen 25 times has 2 visits and a weight of 9 / 3 = 3, as much as a button
        // that was not chosen yet.
        const double weight = (isRowList(widget) ? 9.0 : isControl(widget) ? 3.0 : 0.5) / (1 + visits);
        // Weighted sampling: the highest rank wins, and a weight of 3 makes that three times as likely.
        const double rank = std::pow(random.rank(identity.toStdString()), 1 / weight);
        candidates.append({rank, widget, identity, {placeOn(widget, random, identity), name}});
    }
    std::sort(candidates.begin(), candidates.end(), [](auto &left, auto &right) { return left.rank > right.rank; });
    for (const Candidate &candidate : qAsConst(candidates)) {
        // The point may belong to a child or to a window on top. Then the next best candidate gets
        // its turn.
        if (QApplication::widgetAt(candidate.target.place) != candidate.widget)
            continue;
        // Counts just the widget that is returned; those passed over keep their weight.
        ++m_uses[candidate.identity];
        return candidate.target;
    }
    return std::nullopt;
}

std::optional<Target> Targets::blind(Random random)
{
    QVector<QRect> windows;
    for (const QWidget *window : QApplication::topLevelWidgets()) {
        // A window may reach beyond its screen, and a point out there could not be clicked.
        const QRect place = window->geometry() & window->screen()->geometry();
        if (window->isVisible() && !window->isMinimized() && !place.isEmpty())
            windows.append(place);
    }
    // Qt promises no order of the windows. Without sorting, the same random numbers could pick
    // another window.
    std::sort(windows.begin(), windows.end(), [](const QRect &left, const QRect &right) {
        return std::tuple(left.x(), left.y(), left.width()) < std::tuple(right.x(), right.y(), right.width());
    });
    if (windows.isEmpty())
        return std::nullopt;
    const QRect window = random.oneOf(windows);
    const QPoint place = window.topLeft() + QPoint(random.below(window.width()), random.below(window.height()));
    // Another window may cover the point, so it is looked up afresh. There is no second draw: the
    // caller gets nothing.
    if (!isAllowed(place))
        return std::nullopt;
    return Target{place, QString("%1, %2").arg(place.x()).arg(place.y())};
}

bool Targets::isAllowed(QPoint place)
{
    // Null where no widget of this program lies, which includes windows of other programs.
    const QWidget *widget = QApplication::widgetAt(place);
    return widget && !endsClient(widget);
}

} // namespace tour
