#include <Fennick/WgtCustomDraw.h>

#include "ui_WgtCustomDraw.h"

#include <Fennick/DrawView.h>
#include <Fennick/ShapeCommands.h>

#include <QGuiApplication>
#include <QKeyEvent>
#include <QUndoStack>

namespace Fennick {

WgtCustomDraw::WgtCustomDraw(QWidget *parent)
    : QWidget(parent)
    , m_ui(std::make_unique<Ui::WgtCustomDraw>())
    , m_scene(new DrawScene({}, this))
    , m_undoStack(new QUndoStack(this))
    , m_view(new DrawView(m_scene))
{
    m_ui->setupUi(this);
    m_ui->gridLayout->addWidget(m_view);
    m_view->setRenderHint(QPainter::Antialiasing);
    m_view->setCacheMode(QGraphicsView::CacheBackground);
    m_view->setOptimizationFlag(QGraphicsView::DontSavePainterState);
    m_view->setViewportUpdateMode(QGraphicsView::SmartViewportUpdate);
    m_view->setTransformationAnchor(QGraphicsView::AnchorUnderMouse);
    m_scene->setView(m_view);
    m_scene->setSceneRect(0, 0, 400, 400);

    qRegisterMetaType<QList<QGraphicsItem *>>("QList<QGraphicsItem*>");
    connect(m_scene, &DrawScene::selectionChanged, this, &WgtCustomDraw::itemSelected);
    connect(m_scene, &DrawScene::itemAdded, this, &WgtCustomDraw::itemAdded);
    connect(m_scene, &DrawScene::itemMoved, this, &WgtCustomDraw::itemMoved);
    connect(m_scene, &DrawScene::itemRotate, this, &WgtCustomDraw::itemRotate);
    connect(m_scene, &DrawScene::itemResize, this, &WgtCustomDraw::itemResize);
    connect(m_scene, &DrawScene::itemControl, this, &WgtCustomDraw::itemControl);
    connect(m_scene, &DrawScene::itemRemoved, this, &WgtCustomDraw::itemRemoved);
    connect(m_scene, &DrawScene::itemsRemoved, this, &WgtCustomDraw::itemsRemoved);
    connect(m_scene, &DrawScene::aboutToClear, m_undoStack, &QUndoStack::clear);
}

// The undo stack must be destroyed before the shapes that its commands refer to.
WgtCustomDraw::~WgtCustomDraw()
{
    delete m_undoStack;
    delete m_scene;
}

void WgtCustomDraw::updatePixmap(const QPixmap &picture)
{
    m_view->resetTransform();
    if (!picture.isNull())
        m_scene->setSceneRect(picture.rect());
    m_scene->setPixmap(picture);
}

void WgtCustomDraw::setSceneRect(QRectF rect)
{
    m_scene->setSceneRect(rect);
}

void WgtCustomDraw::setDrawShape(DrawShape shape)
{
    DrawTool::c_drawShape = shape;
}

bool WgtCustomDraw::canUndo() const
{
    return m_undoStack->canUndo();
}

void WgtCustomDraw::removeItem(QGraphicsItem *item)
{
    removeItem(QList<QGraphicsItem *>{item});
}

void WgtCustomDraw::removeItem(QList<QGraphicsItem *> items)
{
    m_scene->setSelected(false);
    for (QGraphicsItem *item : qAsConst(items))
        item->setSelected(true);
    removeSelection();
}

void WgtCustomDraw::deleteItem()
{
    m_view->setModified(true);
    // Undo must bring back finished shapes only.
    DrawTool::dropUnfinished();
    const QList<QGraphicsItem *> selected = m_scene->selectedItems();
    for (const ShapePointer &shape : QList<ShapePointer>(selected.begin(), selected.end())) {
        if (shape)
            QMetaObject::invokeMethod(shape.object(), "signalDeleteItem");
    }
    removeSelection();
}

void WgtCustomDraw::itemAdded(QGraphicsItem *item)
{
    record(new AddShapeCommand(item, m_scene));
}

void WgtCustomDraw::itemMoved(QGraphicsItem *item, const QPointF &delta)
{
    record(item ? new MoveShapeCommand(item, delta) : new MoveShapeCommand(m_scene, delta));
}

void WgtCustomDraw::itemRotate(QGraphicsItem *item, double oldAngle)
{
    record(new RotateShapeCommand(item, oldAngle));
}

void WgtCustomDraw::itemResize(QGraphicsItem *item, int handle, const QPointF &scale)
{
    record(new ResizeShapeCommand(item, handle, scale));
}

void WgtCustomDraw::itemControl(QGraphicsItem *item, int handle, const QPointF &newPos, const QPointF &lastPos)
{
    record(new ControlShapeCommand(item, handle, newPos, lastPos));
}

void WgtCustomDraw::keyPressEvent(QKeyEvent *event)
{
    // A drag has to end before its shape is removed or changed back.
    if (QGuiApplication::mouseButtons() != Qt::NoButton)
        return;
    const bool withControl = event->modifiers() == Qt::ControlModifier;
    if (withControl && event->key() == Qt::Key_Z)
        m_undoStack->undo();
    else if (withControl && event->key() == Qt::Key_Y)
        m_undoStack->redo();
    else if (event->key() == Qt::Key_Delete)
        deleteItem();
}

void WgtCustomDraw::record(QUndoCommand *command)
{
    m_view->setModified(true);
    m_undoStack->push(command);
}

void WgtCustomDraw::removeSelection()
{
    if (!m_scene->selectedItems().isEmpty())
        m_undoStack->push(new RemoveShapeCommand(m_scene));
}

} // namespace Fennick
