#pragma once

#include <Fennick/Export.h>

#include <QList>
#include <QWidget>

#include <tuple>

namespace Fennick {

enum class WidgetOrientation { Horizontal, Vertical };

// Shows as many of its tools as fit its width (or height), in the order in which they were registered. It lays out
// nothing and owns no tool: remove a tool from it before you delete the tool.
class FENNICK_API WgtAdaptiveTool : public QWidget
{
    Q_OBJECT

public:
    // A tool, and whether it is wanted at all.
    using Entry = std::tuple<QWidget *, bool>;

    explicit WgtAdaptiveTool(QWidget *parent);
    ~WgtAdaptiveTool() override;

    void insertWidgetNeedShow(QWidget *widget, bool wanted);
    void removeWidget(QWidget *widget);
    void setWidgetOrientation(WidgetOrientation orientation);
    void setSubWigetVisibleStatus(QWidget *widget, bool wanted);

    // Shows what fits, counting `spacing` for each tool and `offset` once; `overflow` gets what is wanted but hidden.
    void reszieWidget(QList<Entry> &overflow, int spacing, int offset);

    // Marks exactly the visible tools as wanted; `shown` receives them.
    void updateSubWigetVisibleStatus(QList<Entry> &shown);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    int extent(const QWidget *widget) const;
    QList<Entry>::iterator find(QWidget *widget);
    void showWhatFits();

    QList<Entry> m_entries;
    WidgetOrientation m_orientation = WidgetOrientation::Horizontal;
};

} // namespace Fennick
