#include "FlowLayout.h"

#include <QWidget>

namespace {

int spacingOf(const QLayoutItem &item, int layoutSpacing, Qt::Orientation orientation)
{
    const QWidget *widget = const_cast<QLayoutItem &>(item).widget();
    if (item.sizeHint() == QSize(0, 0)) // hidden
        return 0;
    if (layoutSpacing != -1)
        return layoutSpacing;
    return widget ? widget->style()->layoutSpacing(QSizePolicy::PushButton, QSizePolicy::PushButton, orientation) : 0;
}

} // namespace

FlowLayout::FlowLayout(QWidget *parent, int margin, int horizontalSpacing, int verticalSpacing)
    : QLayout(parent), m_horizontalSpacing(horizontalSpacing), m_verticalSpacing(verticalSpacing)
{
    setContentsMargins(margin, margin, margin, margin);
}

FlowLayout::FlowLayout(int margin, int horizontalSpacing, int verticalSpacing)
    : FlowLayout(nullptr, margin, horizontalSpacing, verticalSpacing)
{
}

FlowLayout::~FlowLayout()
{
    qDeleteAll(m_items);
}

QLayoutItem *FlowLayout::takeAt(int index)
{
    return index >= 0 && index < m_items.size() ? m_items.takeAt(index) : nullptr;
}

QSize FlowLayout::minimumSize() const
{
    QSize size;
    for (const QLayoutItem *item : m_items)
        size = size.expandedTo(item->minimumSize());
    return size.grownBy(contentsMargins());
}

void FlowLayout::setGeometry(const QRect &rect)
{
    QLayout::setGeometry(rect);
    arrangeItems(rect, false);
}

int FlowLayout::horizontalSpacing() const
{
    return m_horizontalSpacing >= 0 ? m_horizontalSpacing : styleSpacing(QStyle::PM_LayoutHorizontalSpacing);
}

int FlowLayout::verticalSpacing() const
{
    return m_verticalSpacing >= 0 ? m_verticalSpacing : styleSpacing(QStyle::PM_LayoutVerticalSpacing);
}

int FlowLayout::styleSpacing(QStyle::PixelMetric metric) const
{
    if (const auto *widget = qobject_cast<QWidget *>(parent()))
        return widget->style()->pixelMetric(metric, nullptr, widget);
    const auto *layout = qobject_cast<QLayout *>(parent());
    return layout ? layout->spacing() : -1;
}

int FlowLayout::arrangeItems(const QRect &rect, bool measureOnly) const
{
    const QRect area = rect.marginsRemoved(contentsMargins());
    QPoint place = area.topLeft();
    int rowHeight = 0;
    for (QLayoutItem *item : m_items) {
        const QSize size = item->sizeHint();
        if (place.x() + size.width() > area.right() && rowHeight > 0) {
            place = {area.left(), place.y() + rowHeight + spacingOf(*item, verticalSpacing(), Qt::Vertical)};
            rowHeight = 0;
        }
        if (!measureOnly)
            item->setGeometry({place, size});
        place.rx() += size.width() + spacingOf(*item, horizontalSpacing(), Qt::Horizontal);
        rowHeight = std::max(rowHeight, size.height());
    }
    return place.y() + rowHeight - rect.top() + contentsMargins().bottom();
}

int FlowLayout::rowCountForWidth(int width) const
{
    int rows = 1;
    int used = 0;
    for (QLayoutItem *item : m_items) {
        const int itemWidth = item->widget() ? item->widget()->width() : 0;
        if (item != m_items.first() && used + itemWidth > width) {
            ++rows;
            used = 0;
        }
        used += itemWidth + m_horizontalSpacing;
    }
    return rows;
}
