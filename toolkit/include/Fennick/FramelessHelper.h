#pragma once

#include <Fennick/Export.h>

#include <QObject>

#include <memory>

class QWidget;

namespace Fennick {

// Lets the user move and resize frameless windows by their title strip and edges.
//
// Windows of this library may draw a soft shadow inside their own rectangle. Their visible edge then lies a shadow
// width inside the widget, and that is where they are grabbed.
class FENNICK_API FramelessHelper : public QObject
{
    Q_OBJECT

public:
    explicit FramelessHelper(QObject *parent = nullptr);
    ~FramelessHelper() override;

    // `shadowContainer` is the widget whose contents margins make room for the shadow.
    void activateOn(QWidget *topLevelWidget, QWidget *shadowContainer);
    void removeFrom(QWidget *topLevelWidget);

    void setWidgetMovable(bool movable);
    bool widgetMoable() const;
    void setWidgetResizable(bool resizable);
    bool widgetResizable() const;

    // With a rubber band an outline follows the mouse, and the window takes its place on release.
    void setRubberBandOnMove(bool on);
    bool rubberBandOnMove() const;
    void setRubberBandOnResize(bool on);
    bool rubberBandOnResize() const;

    // Border width and title height hold for all windows of the process; 0 is ignored.
    void setBorderWidth(unsigned int width);
    unsigned int borderWidth() const;
    void setTitleHeight(unsigned int height);
    unsigned int titleHeight() const;

    void setShadowWidth(int width);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void updateRubberBands();

    struct Private;
    const std::unique_ptr<Private> d;
};

} // namespace Fennick
