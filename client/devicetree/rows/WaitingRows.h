#pragma once

#include <QElapsedTimer>
#include <QMultiHash>
#include <QTimer>

class QAbstractItemView;

// The rows of a view whose contents have been requested. When the operator has waited for a moment, their delegate
// paints a wheel in place of the arrow, which this keeps turning. An empty id stands for the whole view.
class WaitingRows : public QObject
{
    Q_OBJECT

public:
    explicit WaitingRows(QAbstractItemView *view);

    // Each start of a request, and its end.
    void add(const QString &id);
    void remove(const QString &id);
    void clear();
    bool contains(const QString &id) const { return m_requests.contains(id); }

    // For delegates. A view without such rows has no wheels.
    static bool hasWheel(const QWidget *view, const QString &id);

    // For paintEvent: a wheel in the middle of a view that waits for its first rows.
    void paintEmptyView() const;

private:
    bool isLate(const QString &id) const;

    QAbstractItemView *const m_view;
    QMultiHash<QString, QElapsedTimer> m_requests;
    QTimer m_repainting;
};
