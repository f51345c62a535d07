#pragma once

#include <QLayout>
#include <QStyle>

// Places its items from left to right and wraps them into rows, like the words of a paragraph. A negative spacing
// stands for the style's.
class FlowLayout : public QLayout
{
public:
    FlowLayout(QWidget *parent, int margin, int horizontalSpacing, int verticalSpacing);
    FlowLayout(int margin, int horizontalSpacing, int verticalSpacing);
    ~FlowLayout() override;

    void addItem(QLayoutItem *item) override { m_items.append(item); }
    QLayoutItem *itemAt(int index) const override { return m_items.value(index); }
    QLayoutItem *takeAt(int index) override;
    int count() const override { return m_items.size(); }

    QSize sizeHint() const override { return minimumSize(); }
    QSize minimumSize() const override;
    Qt::Orientations expandingDirections() const override { return {}; }
    void setGeometry(const QRect &rect) override;
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override { return arrangeItems({0, 0, width, 0}, true); }

    int horizontalSpacing() const;
    int verticalSpacing() const;

    // From the widgets' present widths; at least 1. An item that ends exactly at `width` counts as fitting, although
    // it would be wrapped.
    int rowCountForWidth(int width) const;

private:
    // Returns the height used.
    int arrangeItems(const QRect &rect, bool measureOnly) const;
    int styleSpacing(QStyle::PixelMetric metric) const;

    QList<QLayoutItem *> m_items;
    const int m_horizontalSpacing;
    const int m_verticalSpacing;
};
