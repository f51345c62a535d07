/*
 * Turns gestures given in scene coordinates into window-system events, delivered synchronously so
 * that a test can check the result as soon as a call returns. Clicks, drags and drawings are built
 * from press, moveTo and release, which keep track of the held buttons and pass through report for
 * the mapping to the window. In the other direction, saved reads the shapes back out of the scene
 * as JSON.
 */
#include "EditorUser.h"

#include <Fennick/DrawView.h>

#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <qpa/qwindowsysteminterface.h>

#include <algorithm>

using namespace Fennick;
using Input = QWindowSystemInterface;

EditorUser::EditorUser(WgtCustomDraw &editor) : m_editor(editor)
{
    editor.resize(900, 700);
    // The window must be shown before any event is sent, since windowHandle is null until the
    // native window exists. The view takes the focus so that typed keys reach it.
    editor.show();
    editor.activateWindow();
    editor.getView()->setFocus();
    QCoreApplication::processEvents();
}

void EditorUser::press(const QPointF &place, Qt::MouseButton button, Qt::KeyboardModifiers keys)
{
    // Changed before reporting, because Qt expects the button state of a press to include the new
    // button, and that of a release to lack it.
    m_held |= button;
    report(QEvent::MouseButtonPress, place, button, keys);
}

void EditorUser::moveTo(const QPointF &place, Qt::KeyboardModifiers keys)
{
    report(QEvent::MouseMove, place, Qt::NoButton, keys);
}

void EditorUser::release(const QPointF &place, Qt::MouseButton button, Qt::KeyboardModifiers keys)
{
    m_held &= ~Qt::MouseButtons(button);
    report(QEvent::MouseButtonRelease, place, button, keys);
}

void EditorUser::click(const QPointF &place, Qt::MouseButton button, Qt::KeyboardModifiers keys)
{
    press(place, button, keys);
    release(place, button, keys);
}

void EditorUser::drag(const QPointF &from, const QPointF &to, Qt::KeyboardModifiers keys)
{
    press(from, Qt::LeftButton, keys);
    // Stops halfway, so a drag from (0, 0) to (100, 40) also passes (50, 20).
    moveTo((from + to) / 2, keys);
    moveTo(to, keys);
    release(to, Qt::LeftButton, keys);
}

void EditorUser::draw(DrawShape shape, const QVector<QPointF> &corners)
{
    // No closing click follows, so a polygon stays open until the caller ends it.
    m_editor.setDrawShape(shape);
    for (const QPointF &corner : corners)
        click(corner);
}

void EditorUser::type(int key, Qt::KeyboardModifiers keys)
{
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
        Input::handleKeyEvent<Input::SynchronousDelivery>(m_editor.windowHandle(), type, key, keys);
}

void EditorUser::report(QEvent::Type type, const QPointF &place, Qt::MouseButton button, Qt::KeyboardModifiers keys)
{
    // Far enough apart in time that two clicks are never a double-click.
    static ulong time = 0;
    // Being static, the clock also runs on from one user to the next.
    time += 10000;
    const DrawView *view = m_editor.getView();
    // mapFromScene rounds to whole pixels, so a place is hit only to the nearest pixel.
    const QPointF point = view->viewport()->mapTo(&m_editor, view->mapFromScene(place));
    const QPointF onScreen = m_editor.mapToGlobal(QPoint()) + point;
    Input::handleMouseEvent<Input::SynchronousDelivery>(m_editor.windowHandle(), time, point, onScreen, m_held, button,
                                                        type, keys);
}

std::string saved(const WgtCustomDraw &editor)
{
    const DrawScene &scene = *editor.getScene();
    const auto toDevice = [&](const QPointF &point) {
        // With a scene 500 wide, x = 125 becomes 2500.
        return QPointF(qRound(point.x() * 10000 / scene.width()), qRound(point.y() * 10000 / scene.height()));
    };
    QJsonArray shapes;
    const auto add = [&](auto topmostFirst, auto toObject) {
        // The lists come topmost first; reversed, the lowest shape is written first.
        std::reverse(topmostFirst.begin(), topmostFirst.end());
        for (const auto *shape : topmostFirst) {
            // A text has no polygon, so its position becomes the single point that is read as
            // points[0] below.
            QPolygonF points;
            if constexpr (std::is_same_v<decltype(shape), const GraphicsTextItem *>)
                points.append(shape->pos());
            else
                points = shape->getPolygonPoint();
            std::transform(points.begin(), points.end(), points.begin(), toDevice);
            shapes.append(toObject(shape, points));
        }
    };
    add(scene.getAllDetectItems(-1), [&](const auto *zone, const QPolygonF &points) {
        return editor.getPolygonJsonObject(points, zone->getOperationItemType());
    });
    add(scene.getAllDetectedLineItems(-1), [&](const auto *line, const QPolygonF &points) {
        return editor.getLineJsonObject(points, line->getOperationItemType());
    });
    add(scene.getAllTexttems(-1), [&](const auto *text, const QPolygonF &points) {
        return editor.getWordJsonObject(points[0], text->geText(), text->getOperationItemType(), 20);
    });
    QJsonObject document = editor.getBaseJsonObject(0, 0, 10000, 10000);
    // Without shapes the key is left out altogether, not written as an empty array.
    if (!shapes.isEmpty())
        document["value"] = shapes;
    return QJsonDocument(document).toJson(QJsonDocument::Compact).toStdString();
}
