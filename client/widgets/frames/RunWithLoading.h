#pragma once

#include <QPointer>
#include <QString>
#include <QWidget>

#include <functional>

// These run `task` on the global thread pool and return when it has finished. Meanwhile a box shows `text` ("Data
// loading..." if it is empty) and the GUI thread handles events. The operator cannot dismiss the box, but it ends with
// the session. The task must not touch widgets. `parent` may be destroyed while the task runs.

// For what must come first, such as the data of a sign-in: dims `parent`, which may be null, and locks the client.
void RunWithModalLoading(const QString &text, QWidget *parent, std::function<void()> task);

inline void RunTaskWithModalLoading(const QString &text, QWidget *parent, std::function<void()> task)
{
    RunWithModalLoading(text, parent, std::move(task));
}

// For a change that is being saved: shows the box in the middle of `parent`, and keeps clicks and keys from that page.
// All others stay usable, so check a RequestGuard afterwards. Without a parent it locks the client.
void RunTaskWithLoading(const QString &text, QWidget *parent, std::function<void()> task);

// For a page that loads: the same, but `parent` stays usable, too, and may be closed meanwhile.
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
