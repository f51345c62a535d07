#pragma once

#include <QDialog>

// The part of DlgModalBase that does not depend on the content's type.
class DimmedDialog : public QDialog
{
protected:
    using QDialog::QDialog;

    void initUi(QWidget *content);

    void mouseReleaseEvent(QMouseEvent *) override {}
};

// A dialog that covers its parent with a translucent black and shows a T in the middle.
// T takes its parent in the constructor and declares signalClose(), which accepts the dialog.
template <class T, class = void>
class DlgModalBase : public DimmedDialog
{
public:
    explicit DlgModalBase(QWidget *parent = nullptr) : DimmedDialog(parent), m_content(new T(this))
    {
        initUi(m_content);
        connect(m_content, &T::signalClose, this, &QDialog::accept);
    }

    T *content() const { return m_content; }

private:
    T *const m_content;
};
