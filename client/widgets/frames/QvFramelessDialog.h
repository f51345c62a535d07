#pragma once

#include "widgets/frames/FramelessWindow.h"
#include "widgets/frames/Translucency.h"

#include <QVBoxLayout>

// A frameless dialog that shows a T with a soft shadow. T takes its parent in the constructor, offers titleWidget(),
// by which the dialog is dragged, and declares signalClose(), which accepts the dialog.
template <class T, class = void>
class QvFramelessDialog : public FramelessWindow
{
public:
    explicit QvFramelessDialog(QWidget *parent = nullptr) : FramelessWindow(parent), m_content(new T(this))
    {
        auto *layout = new QVBoxLayout(this);
        layout->setObjectName("verticalLayout");
        layout->setSpacing(0);
        layout->addWidget(m_content);
        setShadowMargin(false);
        resize(m_content->size() + 2 * QSize(shadowWidth, shadowWidth));
        addFrameShadow(m_content, shadowWidth);
        setTitleBar(m_content->titleWidget());

        connect(this, &FramelessWindow::signalMax, this, &QvFramelessDialog::setShadowMargin);
        connect(m_content, &T::signalClose, this, &QDialog::accept);
    }

    T *content() const { return m_content; }

private:
    void setShadowMargin(bool maximized)
    {
        const int margin = maximized ? 0 : shadowWidth;
        layout()->setContentsMargins(margin, margin, margin, margin);
    }

    T *const m_content;
};
