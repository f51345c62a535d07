#pragma once

#include <QBoxLayout>
#include <QFrame>
#include <QMargins>

// Short forms for building widgets in code. Style sheets and the tour find widgets by their object names.
//
// Where a widget is shown on its own:
//   WgtModalBase       a dialog over the main window; the caller doesn't wait
//   QvFramelessDialog  a dialog that waits for an answer in exec()
//   WgtPopup           a menu or picker, closed by a click elsewhere
//   CommonUi.h         a question or a short notice
namespace form {

// named<QLabel>("lab_Title", text, parent): the arguments after the name go to the constructor.
template <class Object, class... Arguments>
Object *named(const char *name, Arguments &&...arguments)
{
    auto *object = new Object(std::forward<Arguments>(arguments)...);
    object->setObjectName(name);
    return object;
}

// A box layout on `owner`; with a null owner, one to be nested in another layout.
template <class Layout>
Layout *box(QWidget *owner, int spacing, const QMargins &margins)
{
    auto *layout = owner ? new Layout(owner) : new Layout;
    layout->setSpacing(spacing);
    layout->setContentsMargins(margins);
    return layout;
}

inline QHBoxLayout *row(QWidget *owner, int spacing = 0, const QMargins &margins = {})
{
    return box<QHBoxLayout>(owner, spacing, margins);
}

inline QVBoxLayout *column(QWidget *owner, int spacing = 0, const QMargins &margins = {})
{
    return box<QVBoxLayout>(owner, spacing, margins);
}

// A frame that fills `owner` and carries the background that a style sheet gives it.
inline QFrame *panel(QWidget *owner, const char *name = "fm_Background", int margin = 0)
{
    auto *frame = named<QFrame>(name, owner);
    column(owner, 0, {margin, margin, margin, margin})->addWidget(frame);
    return frame;
}

} // namespace form
