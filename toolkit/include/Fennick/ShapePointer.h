#pragma once

#include <QGraphicsItem>
#include <QObject>
#include <QPointer>

namespace Fennick {

// A shape that may be deleted by others meanwhile; it is null from then on. Shapes are all QObjects, what else lies on
// a canvas counts as null.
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
