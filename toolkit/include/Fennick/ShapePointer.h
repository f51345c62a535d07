#pragma once

#include <QGraphicsItem>
#include <QObject>
#include <QPointer>

namespace Fennick {

// A guarded pointer to a shape: it becomes null when the shape is deleted. Items that are not shapes count as null.
class ShapePointer
{
public:
    ShapePointer(QGraphicsItem *shape = nullptr) : m_object(dynamic_cast<QObject *>(shape)), m_shape(shape) {}

    operator QGraphicsItem *() const { return m_object ? m_shape : nullptr; }
    QGraphicsItem *operator->() const { return *this; }
    QObject *object() const { return m_object; }

private:
    QPointer<QObject> m_object;
    QGraphicsItem *m_shape;
};

} // namespace Fennick
