/*
 * Shows as many of its wanted widgets as fit into its width or height, in the order of insertion.
 * Each entry pairs a widget with a wish, and showWhatFits() weighs the wishes against the room at
 * each resize and each call of setSubWigetVisibleStatus(). Inserting, removing or changing the
 * orientation has no visible effect until then.
 */
#include <Fennick/WgtAdaptiveTool.h>

#include <algorithm>

namespace Fennick {

WgtAdaptiveTool::WgtAdaptiveTool(QWidget *parent) : QWidget(parent) {}

WgtAdaptiveTool::~WgtAdaptiveTool() = default;

void WgtAdaptiveTool::insertWidgetNeedShow(QWidget *widget, bool wanted)
{
    m_entries.append({widget, wanted});
}

void WgtAdaptiveTool::removeWidget(QWidget *widget)
{
    if (const auto entry = find(widget); entry != m_entries.end())
        m_entries.erase(entry);
}

void WgtAdaptiveTool::setWidgetOrientation(WidgetOrientation orientation)
{
    m_orientation = orientation;
}

void WgtAdaptiveTool::setSubWigetVisibleStatus(QWidget *widget, bool wanted)
{
    if (const auto entry = find(widget); entry != m_entries.end())
        std::get<bool>(*entry) = wanted;
    showWhatFits();
}

void WgtAdaptiveTool::reszieWidget(QList<Entry> &overflow, int spacing, int offset)
{
    overflow.clear();
    // With an offset of 20, a spacing of 6 and widgets of 50, the totals are 76, 132, 188 and 244,
    // so a tool 200 wide shows three. The total never shrinks, so nothing after the first widget
    // that fails is shown.
    int total = offset;
    for (const Entry &entry : qAsConst(m_entries)) {
        const auto [widget, wanted] = entry;
        if (wanted)
            total += extent(widget) + spacing;
        widget->setVisible(wanted && total < extent(this));
        // isVisible() is false as well while the tool itself is hidden; then each wanted widget
        // lands in the overflow.
        if (wanted && !widget->isVisible())
            overflow.append(entry);
    }
}

// Turns what is visible into the new wishes: a widget that did not fit counts as unwanted until
// setSubWigetVisibleStatus() asks for it again.
void WgtAdaptiveTool::updateSubWigetVisibleStatus(QList<Entry> &shown)
{
    shown.clear();
    for (auto &[widget, wanted] : m_entries) {
        wanted = widget->isVisible();
        if (wanted)
            shown.append({widget, wanted});
    }
}

void WgtAdaptiveTool::resizeEvent(QResizeEvent *event)
{
    showWhatFits();
    QWidget::resizeEvent(event);
}

int WgtAdaptiveTool::extent(const QWidget *widget) const
{
    return m_orientation == WidgetOrientation::Horizontal ? widget->width() : widget->height();
}

QList<WgtAdaptiveTool::Entry>::iterator WgtAdaptiveTool::find(QWidget *widget)
{
    return std::find_if(m_entries.begin(), m_entries.end(),
                        [=](const Entry &entry) { return std::get<QWidget *>(entry) == widget; });
}

void WgtAdaptiveTool::showWhatFits()
{
    QList<Entry> overflow;
    reszieWidget(overflow, 6, 20);
}

} // namespace Fennick
