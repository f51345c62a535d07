#pragma once

#include "video/layouts/ScreenLayout.h"

#include <QAbstractButton>

// A button that shows a layout as a small drawing above its name, or a plus sign for a free place.
class LayoutTile : public QAbstractButton
{
    Q_OBJECT

public:
    LayoutTile(std::optional<ScreenLayout> layout, QWidget *parent);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    const std::optional<ScreenLayout> m_layout;
};
