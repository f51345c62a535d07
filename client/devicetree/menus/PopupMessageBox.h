#pragma once

#include <QFrame>
#include <QPersistentModelIndex>

#include <functional>

class QLabel;

// Asks whether to remove a device; the content of a WgtPopup. The device menu asks with ShowMessageBox instead.
class PopupMessageBox : public QFrame
{
    Q_OBJECT

public:
    explicit PopupMessageBox(QWidget *parent = nullptr);

    // The row that the question is about.
    void setModelIndex(const QModelIndex &index) { m_index = index; }
    QModelIndex modelIndex() const { return m_index; }

    // Fits the box to the question.
    void adjustWidth();

    // A button closes the pop-up unless its callback returns false. Either may be empty.
    std::function<bool()> okCallback;
    std::function<bool()> cancelCallback;

private:
    void finish(std::function<bool()> callback);

    QLabel *const m_question;
    QPersistentModelIndex m_index;
};
