#pragma once

#include <Fennick/WgtCustomDraw.h>

#include <QEvent>

#include <string>

// Simulates a user of a zone editor with window-system mouse and keyboard events. Positions are in scene coordinates.
// The pointer jumps: no move precedes a press.
class EditorUser
{
public:
    explicit EditorUser(Fennick::WgtCustomDraw &editor);

    void press(const QPointF &place, Qt::MouseButton button = Qt::LeftButton, Qt::KeyboardModifiers keys = {});
    void moveTo(const QPointF &place, Qt::KeyboardModifiers keys = {});
    void release(const QPointF &place, Qt::MouseButton button = Qt::LeftButton, Qt::KeyboardModifiers keys = {});

    void click(const QPointF &place, Qt::MouseButton button = Qt::LeftButton, Qt::KeyboardModifiers keys = {});
    void drag(const QPointF &from, const QPointF &to, Qt::KeyboardModifiers keys = {});

    // Draws with a press of the left button for each corner.
    void draw(Fennick::DrawShape shape, const QVector<QPointF> &corners);

    void type(int key, Qt::KeyboardModifiers keys = {});

private:
    void report(QEvent::Type type, const QPointF &place, Qt::MouseButton button, Qt::KeyboardModifiers keys);

    Fennick::WgtCustomDraw &m_editor;
    Qt::MouseButtons m_held;
};

// The editor's shapes as a zone document, as a page saves it: in the device's coordinates and the order of loading.
std::string saved(const Fennick::WgtCustomDraw &editor);
