/*
 * Sets views up for delegates that paint and handle whole rows, and repaints them when their look
 * changes. The tree's own indentation, root arrows and double-click expansion are turned off,
 * which leaves expanding to toggleExpanded(). Mouse moves over a prepared view also tell the video
 * manager that a play may follow.
 */
#include "RowViews.h"

#include "video/VideoManager.h"

#include <QHeaderView>
#include <QScrollBar>
#include <QTreeView>

namespace {

// Whoever moves the pointer over devices may soon play one.
class PointerWatch : public QObject
{
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::MouseMove)
            VideoManager::Instance()->expectPlay();
        return false;
    }
};

} // namespace

void prepareRowView(QAbstractItemView *view)
{
    view->horizontalScrollBar()->setContextMenuPolicy(Qt::NoContextMenu);
    view->verticalScrollBar()->setContextMenuPolicy(Qt::NoContextMenu);
    // Without tracking, moves arrive only while a button is down, and PointerWatch would miss a
    // pointer that merely passes.
    view->viewport()->setMouseTracking(true);
    view->viewport()->setAttribute(Qt::WA_Hover);
    view->viewport()->installEventFilter(new PointerWatch(view));
    view->setStyleSheet("QAbstractItemView { border: none; background: white; outline: none; }"
                        "QAbstractItemView::item, QTreeView::branch { background: transparent; image: none; }");
}

void prepareRowTree(QTreeView *tree)
{
    prepareRowView(tree);
    tree->setIndentation(0);
    tree->setRootIsDecorated(false);
    tree->setExpandsOnDoubleClick(false);
    tree->setHeaderHidden(true);
    tree->header()->setMinimumSectionSize(200);
}

void toggleExpanded(QTreeView *tree, const QModelIndex &index)
{
    tree->setExpanded(index, !tree->isExpanded(index));
}

void repaintOnPlayChange(QAbstractItemView *view)
{
    const auto repaint = [view] { view->viewport()->update(); };
    VideoManager *const manager = VideoManager::Instance();
    // The view is the context object, so the connections end with it and the lambda is not called
    // with a dead pointer.
    QObject::connect(manager, &VideoManager::signalWindowStatusChange, view, repaint);
    QObject::connect(manager, &VideoManager::signalUpdatePlaybackStatus, view, repaint);
}

void repaintRow(const QStyleOptionViewItem &row)
{
    if (const auto *view = qobject_cast<const QAbstractItemView *>(row.widget))
        view->viewport()->update(row.rect);
}

void setHovered(qint16 &flag, bool isHovered, const QStyleOptionViewItem &row)
{
    // exchange() stores the new state and hands back the old one, so a move within the same card
    // repaints nothing.
    if (bool(std::exchange(flag, isHovered)) != isHovered)
        repaintRow(row);
}
