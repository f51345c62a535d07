#pragma once

#include <QPointer>
#include <QString>
#include <QWidget>

#include <functional>

// These run `task` on the global thread pool and return when it has finished. Meanwhile a modal box shows `text`
// ("Data loading..." if it is empty) and the GUI thread handles events; the operator cannot dismiss the box, but it
// ends with the session. The task must not touch widgets. `parent` may be null, except where noted, and may be
// destroyed while the task runs.

// Dims `parent` and shows the box in its middle.
void RunWithModalLoading(const QString &text, QWidget *parent, std::function<void()> task);

inline void RunTaskWithModalLoading(const QString &text, QWidget *parent, std::function<void()> task)
{
    RunWithModalLoading(text, parent, std::move(task));
}

// Shows only the box, centred over `parent`.
void RunTaskWithLoading(const QString &text, QWidget *parent, std::function<void()> task);

// Not modal: shows the box in the middle of `parent`, which stays usable and may be closed meanwhile. Check a
// RequestGuard afterwards.
void RunTaskInside(const QString &text, QWidget *parent, std::function<void()> task);

// What RunTaskInside shows, for several requests in a row: the box stays for as long as this object exists. There is
// only one in a parent, however many want it.
class LoadingSign
{
public:
    LoadingSign(const QString &text, QWidget *parent);
    ~LoadingSign();
    LoadingSign(const LoadingSign &) = delete;

private:
    QPointer<QWidget> m_box;
};
