#pragma once

#include "video/layouts/ScreenLayout.h"
#include "video/wall/DialogPanel.h"

class LayoutCanvas;
class QLineEdit;
class QSpinBox;

// The content of the dialog in which the user designs a custom layout. Saving also shows the layout on the wall.
class LayoutEditor : public DialogPanel
{
    Q_OBJECT

public:
    explicit LayoutEditor(QWidget *parent = nullptr);

    void setScreenLayout(const ScreenLayout &layout);

private:
    void confirm() override;

    QLineEdit *m_name;
    QSpinBox *m_rows;
    QSpinBox *m_columns;
    LayoutCanvas *m_canvas;
};
