/*
 * Lets the user edit a layout through a name field, two spin boxes and a canvas. The canvas holds
 * the layout being edited: the spin boxes resize it, and its signal updates the window count. The
 * name stays in its field until confirm() combines both, saves the result and shows it on the
 * wall.
 */
#include "LayoutEditor.h"

#include "video/VideoManager.h"
#include "video/layouts/LayoutCanvas.h"
#include "video/layouts/ScreenSplitMgr.h"
#include "widgets/FormParts.h"

#include <QLabel>
#include <QLineEdit>
#include <QSpinBox>

LayoutEditor::LayoutEditor(QWidget *parent)
    : DialogPanel(tr("Custom layout"), tr("Save"), parent)
    , m_name(form::named<QLineEdit>("edit_Name"))
    , m_rows(form::named<QSpinBox>("spin_Rows"))
    , m_columns(form::named<QSpinBox>("spin_Columns"))
    , m_canvas(form::named<LayoutCanvas>("wgt_Canvas"))
{
    resize(640, 540);
    m_name->setMaxLength(20);
    m_name->setFixedHeight(32);
    auto *fields = form::row(nullptr, 8);
    fields->addWidget(new QLabel(tr("Name")));
    fields->addWidget(m_name, 1);
    for (const auto &[caption, field] : {std::pair(tr("Rows"), m_rows), std::pair(tr("Columns"), m_columns)}) {
        field->setRange(1, ScreenLayout::maxSide);
        field->setFixedSize(64, 32);
        fields->addSpacing(12);
        fields->addWidget(new QLabel(caption));
        fields->addWidget(field);
        // Reads both boxes, so the same handler serves either of them.
        connect(field, qOverload<int>(&QSpinBox::valueChanged), this,
                [this] { m_canvas->setGridSize(m_rows->value(), m_columns->value()); });
    }

    auto *count = form::named<QLabel>("lab_Hint");
    auto *hints = form::row(nullptr, 8);
    hints->addWidget(
        form::named<QLabel>("lab_Hint", tr("Drag over cells to merge them. Click a merged window to split it.")), 1);
    hints->addWidget(count);
    connect(m_canvas, &LayoutCanvas::signalChange, this,
            [this, count] { count->setText(tr("Windows: %1").arg(m_canvas->screenLayout().windowCount())); });

    body()->addLayout(fields);
    body()->addWidget(m_canvas, 1);
    body()->addLayout(hints);
}

void LayoutEditor::setScreenLayout(const ScreenLayout &layout)
{
    m_name->setText(layout.name);
    // The canvas comes last because each changed spin box makes it rebuild its grid. Were a 4 x 4
    // layout set first, changing the rows while the columns still stood at 1 would drop its wider
    // windows.
    m_rows->setValue(layout.rows);
    m_columns->setValue(layout.columns);
    m_canvas->setScreenLayout(layout);
}

void LayoutEditor::confirm()
{
    ScreenLayout layout = m_canvas->screenLayout();
    layout.name = m_name->text().trimmed();
    if (layout.name.isEmpty())
        return showError(tr("Enter a name for the layout"));

    ScreenSplitMgr *splitManager = VideoManager::Instance()->getScreenSplitMgr();
    // Saving precedes choosing, since chooseSplitMode() ignores a mode that has no layout yet.
    // After a failure the dialog stays open with the user's input.
    if (!splitManager->saveCustomLayout(layout))
        return showError(tr("The layout could not be saved"));
    splitManager->chooseSplitMode(layout.mode);
    emit signalClose();
}
