#include <Fennick/FramelessHelper.h>

#include "WidgetData.h"

#include <QEvent>

#include <unordered_map>

namespace Fennick {

struct FramelessHelper::Private
{
    FramelessSettings settings;
    std::unordered_map<const QObject *, std::unique_ptr<WidgetData>> widgets;
};

FramelessHelper::FramelessHelper(QObject *parent) : QObject(parent), d(std::make_unique<Private>()) {}

FramelessHelper::~FramelessHelper() = default;

void FramelessHelper::activateOn(QWidget *topLevelWidget, QWidget *shadowContainer)
{
    if (!topLevelWidget || d->widgets.count(topLevelWidget))
        return;
    auto data = std::make_unique<WidgetData>(d->settings, topLevelWidget, shadowContainer);
    data->setShadowWidth(d->settings.shadowWidth);
    d->widgets[topLevelWidget] = std::move(data);
    topLevelWidget->installEventFilter(this);
    connect(topLevelWidget, &QObject::destroyed, this, [this](QObject *widget) { d->widgets.erase(widget); });
}

void FramelessHelper::removeFrom(QWidget *topLevelWidget)
{
    if (!d->widgets.erase(topLevelWidget))
        return;
    topLevelWidget->removeEventFilter(this);
    topLevelWidget->disconnect(this);
}

void FramelessHelper::setWidgetMovable(bool movable)
{
    d->settings.widgetMovable = movable;
}

bool FramelessHelper::widgetMoable() const
{
    return d->settings.widgetMovable;
}

void FramelessHelper::setWidgetResizable(bool resizable)
{
    d->settings.widgetResizable = resizable;
}

bool FramelessHelper::widgetResizable() const
{
    return d->settings.widgetResizable;
}

void FramelessHelper::setRubberBandOnMove(bool on)
{
    d->settings.rubberBandOnMove = on;
    updateRubberBands();
}

bool FramelessHelper::rubberBandOnMove() const
{
    return d->settings.rubberBandOnMove;
}

void FramelessHelper::setRubberBandOnResize(bool on)
{
    d->settings.rubberBandOnResize = on;
    updateRubberBands();
}

bool FramelessHelper::rubberBandOnResize() const
{
    return d->settings.rubberBandOnResize;
}

void FramelessHelper::setBorderWidth(unsigned int width)
{
    if (width > 0)
        FramelessSettings::borderWidth = width;
}

unsigned int FramelessHelper::borderWidth() const
{
    return FramelessSettings::borderWidth;
}

void FramelessHelper::setTitleHeight(unsigned int height)
{
    if (height > 0)
        FramelessSettings::titleHeight = height;
}

unsigned int FramelessHelper::titleHeight() const
{
    return FramelessSettings::titleHeight;
}

void FramelessHelper::setShadowWidth(int width)
{
    if (width < 0)
        return;
    d->settings.shadowWidth = width;
    for (const auto &[widget, data] : d->widgets)
        data->setShadowWidth(width);
}

bool FramelessHelper::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
    case QEvent::HoverMove:
    case QEvent::Leave:
        if (const auto found = d->widgets.find(watched); found != d->widgets.end()) {
            found->second->handleEvent(event);
            return true;
        }
        break;
    case QEvent::WindowBlocked:
        // A dialog that opens during a drag swallows the release event.
        if (const auto found = d->widgets.find(watched); found != d->widgets.end())
            found->second->release();
        break;
    default:
        break;
    }
    return QObject::eventFilter(watched, event);
}

void FramelessHelper::updateRubberBands()
{
    for (const auto &[widget, data] : d->widgets)
        data->updateRubberBand();
}

} // namespace Fennick
